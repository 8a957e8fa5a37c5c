/*
 * Checks the rule for opening the lock without a network, using plain claims and no stored state.
 */
import { expect, test } from 'vitest'
import { opensLock, type Claim } from './lock'

/**
 * This claim meets every condition, so a row that changes one field shows that this field alone
 * can keep the lock shut.
 */
const claim: Claim = {
  pin: 'right',
  takesPin: true,
  token: 'Bearer x',
  isAccepted: true,
  hasConfiguration: true,
  stepsLeft: '',
  enabled_change_password: '',
  display_security_question: '',
}

test.each<[Partial<Claim>, boolean]>([
  [{}, true],
  [{ pin: 'wrong' }, false],
  [{ pin: 'tried too often' }, false],
  [{ pin: undefined }, false],
  [{ takesPin: false }, false],
  [{ token: '' }, false],
  [{ isAccepted: false }, false],
  [{ hasConfiguration: false }, false],
  [{ stepsLeft: '1' }, false],
  [{ enabled_change_password: '1' }, false],
  [{ display_security_question: '1' }, false],
])('without a network, what differs by %j opens the lock: %s', (difference, opens) => {
  expect(opensLock({ ...claim, ...difference })).toBe(opens)
})
