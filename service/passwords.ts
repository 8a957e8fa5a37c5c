import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'

// Cheap enough for a service that runs beside its only user's browser.
const COST = { N: 2048 }

export function hashed(secret: string): string {
  const salt = randomBytes(12).toString('base64url')
  return `${salt}.${scryptSync(secret, salt, 32, COST).toString('base64url')}`
}

/** Whether a secret, which may be anything that a request brought, is the one of the hash. */
export function fits(secret: unknown, hash: string | null | undefined): boolean {
  const [salt, key] = (hash ?? '').split('.')
  if (!salt || !key || typeof secret !== 'string') return false
  return timingSafeEqual(scryptSync(secret, salt, 32, COST), Buffer.from(key, 'base64url'))
}

/** The same for a password that people type: a phone may have put a blank behind it. */
export const fitsTyped = (password: unknown, hash: string | null | undefined) =>
  fits(password, hash) || (typeof password === 'string' && fits(password.trim(), hash))
