/*
 * Ties the tag `cognito-login-page` to a component behind a dynamic import.
 */
import { defineElement } from '@/elements/customElement'

export const defineHostedLogin = () => defineElement('cognito-login-page', () => import('./HostedLogin.vue'))
