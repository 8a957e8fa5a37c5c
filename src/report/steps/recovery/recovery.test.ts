/*
 * Drives the recovery pages through a whole form and checks what they show, what the report keeps
 * and what is sent. `openRecovery` prepares offenders, goods and amounts, and the tests then
 * answer, go on, save or submit. Goods are split into shares, and each share is turned into an
 * amount by bands or, in the second group, by adding charges. The last tests call the rules for
 * shares, bands and mobile numbers directly, where shares are whole pence.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { configuration } from '@/core/configuration'
import { fields } from '@/shared/questions/formFields'
import { openPages } from '../../../../tests/support/report/openPages'
import type { SampleOutbox } from '../../../../tests/support/report/sampleForm'
import type { CivilRecoveryConfiguration } from '../../model/configuration'
import type { Offender, OffenderPart } from '../../model/parts/offenders'
import type { Report } from '../../model/report'
import type { StoredReport } from '../../model/reportPart'
import { noGoods } from '../../rules/goods'
import { bandAmount, chargedAmount, isMobile, shareOf, splitAgain } from '../../rules/recovery'
import type { ChargedClaimsStep } from './chargedClaims.step'
import type { SplitClaimsStep } from './claims.step'
import type { CivilRecoveryStep } from './civilRecovery.step'

/**
 * Reaching the page of `fields.start` proves that the claims page was passed or let somebody go
 * on.
 */
const pages = [[fields.civilRecovery], [fields.civilRecoveryForm], [fields.start]]
/**
 * Bounds and amounts come both as numbers and as text, and 50 ends one band and begins the next,
 * so both have to be coped with.
 */
const bands = [
  { v_from: 0, v_to: 50, civil_recovery: 75 },
  { v_from: '50', v_to: '100', civil_recovery: '125' },
]
const al = { id_usr: 4, firstname_usr: 'Al' }
/**
 * Bo's number and date are in a form that couldn't be entered here. The number must not hold the
 * page up, and the date comes out empty in the claims.
 */
const bo = { id_usr: 5, firstname_usr: 'Bo', p_mob_usr: '+44 7700', dob_usr: '0000-00-00' }

interface Wanted {
  offenders?: Offender[]
  rules?: CivilRecoveryConfiguration
  stored?: StoredReport
  skip_validation?: 1
}

const worth = (totalItemVal: string) => (report: Report) =>
  void (report.productTotals = { totalItem: 1, totalItemVal })
const named =
  (...offenderDetails: Offender[]) =>
  ({ offender }: Report) =>
    void Object.assign(offender!, { offenderDetails })

/**
 * Reduces what was sent last to id, share and amount, so that other details of an offender don't
 * matter to the comparison.
 */
const sentClaims = ({ last }: SampleOutbox) =>
  (last.offender as OffenderPart & { offenderDetails: Offender[] }).offenderDetails.map(
    ({ id_usr, productStockValue, recovery }) => [id_usr, productStockValue, recovery],
  )

async function openRecovery({ offenders = [al, bo], rules, stored, ...more }: Wanted = {}) {
  const opened = await openPages<CivilRecoveryStep>(pages, {
    ...more,
    civilRecovery: rules,
    start: { stored },
  })
  const { form, report } = opened
  const amounts = { CivilRecoveryRange: bands, CivilRecoveryStatus: [{ id_it: 9, name_it: 'Issued' }] }
  form.configure({ incident: { ...form.configuration.incident, ...amounts } })
  // A stored report brings its own offenders and goods, which these would overwrite.
  if (!stored) {
    report.offender = { isOffenderInvolved: 'yes', whyNot: '', offenderDetails: offenders }
    report.productTotals = { totalItem: 1, totalItemVal: '100.00' }
  }
  return opened
}

beforeEach(async () => {
  const gender = [
    { keys: '1', val: 'Male' },
    { keys: '2', val: 'Female' },
  ]
  await configuration.replace({
    advanceFilter: { gender },
    ListIncidentReportFieldLabels: { data: { 61: { required_information: 1 } } },
  })
})
// The real clock comes back here too, since a test that fails halfway would otherwise leave the
// fake one to the next.
afterEach(async () => {
  vi.useRealTimers()
  await configuration.clear()
})

describe('whether there is a civil recovery', () => {
  it('has to be said, and a no has a reason and passes the claims over', async () => {
    // Al starts with an amount of 75, so finding plain `al` in the report afterwards shows that
    // the no took the claim away.
    const { form, report, step, outbox } = await openRecovery({ offenders: [{ ...al, recovery: 75 }] })
    await form.next()
    expect(step.errors.answer).toBe('Required')
    step.say('no')
    await form.next()
    expect([form.page?.fields, step.errors.reason]).toEqual([[fields.civilRecovery], 'Please say why.'])
    step.explain('Under age')
    await form.next()
    expect([form.page?.fields, report.offenders]).toEqual([[fields.start], [al]])
    await form.submit()
    expect(outbox.last).toMatchObject({
      civilRecovery: { hasCivilRec: 'no', whyNot: 'Under age', civilRecOffender: '' },
      product: { totalProductValue: { totalItemVal: '100.00', whyNotIssued: 'Under age' } },
    })
  })

  // Goods worth 0.00 count as no goods, just like a report without an offender.
  it.each([
    ['offender', (report: object) => Object.assign(report, { offender: undefined })],
    ['goods', (report: object) => Object.assign(report, { productTotals: { totalItemVal: '0.00' } })],
  ])('can be no yes without %s', async (_, empty) => {
    const { form, report, step } = await openRecovery()
    empty(report)
    step.say('yes')
    await form.next()
    expect(form.banner).toEqual([
      'Please add an Offender to this Incident and atleast one product to issue Civil Recovery.',
    ])
  })
})

describe('the value of the goods', () => {
  const open = async (wanted?: Wanted) => {
    const { form, step, ...others } = await openRecovery(wanted)
    step.say('yes')
    await form.next()
    return { form, step: form.steps[0] as SplitClaimsStep, ...others }
  }
  const claimsOf = (step: SplitClaimsStep) =>
    step.offenders.map(({ productStockValue, recovery }) => [productStockValue, recovery])

  it('is split between the offenders, and the next one takes what one leaves over', async () => {
    const { form, report, step } = await open()
    // The first offender has the whole 100.00, which falls into the upper band. Nothing is left
    // for the second, and a share of 0.00 still costs 75, as the lowest band begins at 0.
    expect(claimsOf(step)).toEqual([
      ['100.00', 125],
      ['0.00', 75],
    ])
    // These shares are only calculated: the report itself holds none until somebody types one.
    expect(report.offenders).toEqual([al, bo])

    vi.useFakeTimers()
    // Waiting 600 ms outlasts the pause of 500 ms, so the 6 is split on its own first. The 60 then
    // goes by the shares from before the typing, 100.00 and 0.00, and leaves 40.00 for Bo.
    step.typeShare(0, '6')
    vi.advanceTimersByTime(600)
    step.typeShare(0, '60')
    vi.advanceTimersByTime(600)
    expect(claimsOf(step)).toEqual([
      ['60.00', 125],
      ['40.00', 75],
    ])
    step.leaveShare()
    // More than the goods are worth, so the share falls back to 60.00. Going on at once is refused
    // although 60.00 and 40.00 add up, because the typed number was dropped unseen.
    step.typeShare(0, '120')
    step.leaveShare()
    await form.next()
    expect([form.page?.fields, step.shareText(0)]).toEqual([[fields.civilRecoveryForm], '60.00'])
    // Ends the time in which going on is refused for the dropped share, so that the next refusal
    // is due to the sum alone. It has to run on the fake clock that holds the timer.
    vi.advanceTimersByTime(600)
    // Nobody comes after Bo to take the rest, so the shares stay at 60.00 and 30.00, which is
    // 10.00 short.
    step.typeShare(1, '30')
    step.leaveShare()
    vi.useRealTimers()
    await form.next()
    expect([form.page?.fields, form.banner[0]]).toEqual([
      [fields.civilRecoveryForm],
      expect.stringMatching(/does not match/),
    ])
    step.typeShare(1, '40')
    step.leaveShare()
    await form.next()
    expect(form.page?.fields).toEqual([fields.start])
    expect(report.civilRecovery).toEqual({ hasCivilRec: 'yes', whyNot: '', civilRecOffender: [4, 5] })
    expect(form.claims).toMatchObject([
      { productStockValue: '60.00', civilRecoveryStatus: 9 },
      { productStockValue: '40.00', dob_usr: '' },
    ])
  })

  it('is claimed with a number that was entered here only if it is one', async () => {
    const { form, step } = await open()
    // Seven digits are too few. Bo's odd number isn't complained about, as nobody entered it here.
    step.changeMobile(0, '0770090')
    await form.next()
    expect([form.page?.fields, step.errors['mobile 0']]).toEqual([
      [fields.civilRecoveryForm],
      expect.any(String),
    ])
    // The number is wrapped in invisible marks for the direction of text, as pasting can bring
    // along. They have to go before the digits are checked.
    step.changeMobile(0, '\u202a07700900123\u202c')
    await form.next()
    expect(form.page?.fields).toEqual([fields.start])
  })

  it('is claimed from nobody once the goods were taken out of the report', async () => {
    const { form, report, outbox } = await open()
    await form.next()
    expect(form.claims[0].recovery).toBe(125)
    report.productTotals = noGoods(0)
    await form.save()
    expect(outbox.last).toMatchObject({
      civilRecovery: {},
      offender: { offenderDetails: [al, { id_usr: 5 }] },
    })
    // `toMatchObject` lets additional keys pass, so the text is searched for an amount that was
    // left behind.
    expect(JSON.stringify(outbox.last)).not.toContain('"recovery"')
  })

  // The expected `civilRecovery` also tells the cases apart: with `hasCivilRec` in it, the claim
  // and its amount must survive. Goods stored at 100.00 and then removed take the claim with them,
  // but goods that were 0.00 from the start don't.
  it.each([
    ['goes with the goods', '100.00', {}],
    ['stays where there never were any', '0.00', { hasCivilRec: 'yes' }],
  ])('once submitted %s', async (_, totalItemVal, civilRecovery) => {
    const stored = {
      incidentId: 3,
      isDraft: 0,
      categoryID: 1,
      outcomeID: 5,
      typeId: 10,
      offender: { isOffenderInvolved: 'yes', whyNot: '', offenderDetails: [{ ...al, recovery: 125 }] },
      civilRecovery: { hasCivilRec: 'yes', whyNot: '', civilRecOffender: [4] },
      product: { allProduct: [], totalProductValue: { totalItemVal } },
    } as StoredReport
    const { form, report, step, outbox } = await openRecovery({ stored })
    report.productTotals = noGoods(0)
    expect(step.claims).toHaveLength('hasCivilRec' in civilRecovery ? 1 : 0)
    await form.save()
    expect(outbox.last).toMatchObject({ civilRecovery })
    expect(JSON.stringify(outbox.last).includes('"recovery"')).toBe('hasCivilRec' in civilRecovery)
  })

  it('is looked at again when somebody else was named meanwhile', async () => {
    const { form, report } = await open()
    await form.next()
    // The claims page noted 4 and 5 only, so submitting leads back to it. Going on from there
    // notes 6 as well, and the second attempt gets through.
    report.offender!.offenderDetails = [...report.offenders, { id_usr: 6 }]
    await form.submit()
    expect(form.page?.fields).toEqual([fields.civilRecoveryForm])
    await form.next()
    await form.submit()
    expect(form.receipt).toBeDefined()
  })

  // Each row names the offenders, a change made after the claims page was passed, and the claims
  // to be sent. Goods of 40.00 drop into the band of 75, and Bo, left alone, takes over the full
  // 100.00 and with it the 125.
  it.each<[what: string, offenders: Offender[], change: (report: Report) => void, claims: unknown]>([
    ['follows the goods', [al], worth('40.00'), [[4, '40.00', 75]]],
    ['is owed by whoever is left', [al, bo], named(bo), [[5, '100.00', 125]]],
    [
      'is owed by the first of several, until somebody splits it',
      [al, bo],
      worth('40.00'),
      [
        [4, '40.00', 75],
        [5, '0.00', 75],
      ],
    ],
  ])('%s, also when somebody corrects that in the end', async (_what, offenders, change, claims) => {
    const { form, report, outbox } = await open({ offenders, rules: {} })
    await form.next()
    change(report)
    await form.submit()
    expect(sentClaims(outbox)).toEqual(claims)
    expect(outbox.last.civilRecovery).toMatchObject({
      civilRecOffender: report.offenders.map(({ id_usr }) => id_usr),
    })
  })

  it('follows the goods also where a build until 2.0 kept shares that nobody had typed', async () => {
    const { form, report } = await open()
    // Shares of 100.00 and 0.00 are just what two offenders get without any typing. They must
    // therefore move with the goods to 20000 and 0 pence instead of counting as a mismatch.
    named({ ...al, productStockValue: '100.00' }, { ...bo, productStockValue: '0.00' })(report)
    const left = JSON.parse(form.packed)
    const again = await openPages(pages, { civilRecovery: {}, start: { left } })
    worth('200.00')(again.report)
    expect(again.form.claims.map(shareOf)).toEqual([20000, 0])
  })

  // The second case may skip validation, yet is led back as well, because the step is strict about
  // a mismatch on submitting.
  it.each([{}, { skip_validation: 1 as const }])(
    'leads back to shares that somebody typed and that no longer add up (%j)',
    async (more) => {
      const { form, report, step, outbox } = await open({ rules: {}, ...more })
      step.typeShare(0, '60')
      step.leaveShare()
      await form.next()
      worth('200.00')(report)
      await form.submit()
      expect([form.page?.fields, form.banner, outbox.sent]).toEqual([
        [fields.civilRecoveryForm],
        [expect.stringMatching(/does not match/)],
        [],
      ])
      // The typed shares are kept as they were, 100.00 together against goods of 200.00, for
      // somebody to correct.
      expect(step.offenders.map(shareOf)).toEqual([6000, 4000])
    },
  )

  it.each<[what: string, rules: object | undefined, change: (report: Report) => void, claims: unknown]>([
    ['stays to the penny', {}, (report) => void (report.report_title = 'At the gate'), [[4, '90', '85.50']]],
    ['follows goods that are changed', {}, worth('40.00'), [[4, '40.00', 75]]],
    ['stays where the device has no rules', undefined, worth('40.00'), [[4, '90', '85.50']]],
  ])('of a submitted incident %s', async (_what, rules, change, claims) => {
    // The bands would make 125 of a share of 90, so an amount of 85.50 can only have survived if
    // nothing was calculated again.
    const offender = { ...al, productStockValue: '90', recovery: '85.50' }
    const stored = {
      ...{ incidentId: 3, isDraft: 0, categoryID: 1, outcomeID: 5, typeId: 10 },
      offender: { isOffenderInvolved: 'yes', whyNot: '', offenderDetails: [offender] },
      civilRecovery: { hasCivilRec: 'yes', whyNot: '', civilRecOffender: [4] },
      product: { allProduct: [], totalProductValue: { totalItemVal: '90.00' } },
    } as StoredReport
    const { form, report, outbox } = await openRecovery({ stored, rules })
    change(report)
    await form.save()
    expect(sentClaims(outbox)).toEqual(claims)
  })

  it('stays split in a report that somebody only looks through', async () => {
    const first = await open()
    first.step.typeShare(0, '60')
    first.step.leaveShare()
    await first.form.next()
    // Going through JSON makes a copy free of undefined keys, much as a report looks after it was
    // sent and fetched.
    const { offender, civilRecovery, productTotals } = JSON.parse(JSON.stringify(first.report))
    const product = { allProduct: [], totalProductValue: productTotals }
    const stored = {
      incidentId: 3,
      categoryID: 1,
      outcomeID: 5,
      typeId: 10,
      offender,
      civilRecovery,
      product,
    }
    const again = await openRecovery({ stored: JSON.parse(JSON.stringify(stored)) })
    await again.form.next()
    await again.form.next()
    expect([again.form.page?.fields, again.form.isWritten]).toEqual([[fields.start], true])
    // Passing both pages without typing must leave the offenders equal to the stored ones,
    // including the split of 60.00 and 40.00.
    expect(again.report.offender).toEqual(offender)
  })
})

describe('claims with charges', () => {
  // One charge is a number and the other is text, and both have to be added as amounts.
  const rules: CivilRecoveryConfiguration = {
    advancedCivilRecoveryForm: true,
    allowEarlyReductionForPayment: true,
    defaultReductionValue: 15,
    civilEnforcementList: [
      { id: 1, value: 25, allowOverride: true },
      { id: 2, value: '10' },
    ],
  }

  it('add equal shares and charges, less what early payment saves', async () => {
    const { form, step } = await openRecovery({
      offenders: [al, bo, { id_usr: 6, sex_usr: 'Female' }],
      rules,
    })
    step.say('yes')
    await form.next()
    const claims = form.steps[0] as ChargedClaimsStep
    // A third of 100.00 is 33.33, and the charges of 25 and 10 bring it to 68.33.
    expect(claims.offenders[0]).toMatchObject({
      productStockValue: '33.33',
      recovery: '68.33',
      civilRecoveryStatus: 0,
    })
    // Early payment takes 15 off the first claim: 68.33 becomes 53.33. Lowering the charge of 25
    // to 5 makes the second 48.33, and the third stays as it was.
    claims.change(0, { earlyPaymentCheck: true })
    claims.changeCharge(1, claims.offenders[1].civilEnforcementList![0], '5')
    await form.next()
    expect(form.claims.map(({ recovery, gender }) => [recovery, gender?.val])).toEqual([
      ['53.33', 'Male'],
      ['48.33', 'Male'],
      ['68.33', 'Female'],
    ])
  })

  it('share an odd penny alike', async () => {
    const { form, report, step } = await openRecovery({ rules })
    step.say('yes')
    report.productTotals = { totalItem: 1, totalItemVal: '45.55' }
    // Half of 45.55 is 22.775, which is rounded up for both. Together they come to 45.56, a penny
    // above the goods, so equal shares needn't add up exactly.
    expect(form.claims.map(shareOf)).toEqual([2278, 2278])
  })

  // The sum is 40.00 + 25 + 10 = 75.00, and the reduction counts only with `earlyPaymentCheck`. A
  // reduction of 90 gives -15.00, so the result isn't stopped at zero.
  it.each([
    [{ earlyPaymentCheck: true }, '60.00'],
    [{}, '75.00'],
    [{ earlyPaymentCheck: true, reductionValue: '90' }, '-15.00'],
  ])('with %j come to %s', (more, amount) => {
    const civilEnforcementList = [25, 10].map((value, id) => ({ id, value }))
    const offender = { productStockValue: '40.00', civilEnforcementList, reductionValue: '15.00' }
    expect(chargedAmount({ ...offender, allowEarlyReductionForPayment: 1, ...more })).toBe(amount)
  })
})

// Exactly 50.00 belongs to the upper band, a penny less to the lower one, and above the last band
// there is no amount.
it.each([
  [5000, 125],
  [4999, 75],
  [10001, undefined],
])('a share of %i pence is worth %s', (share, amount) => expect(bandAmount(share, bands)).toBe(amount))

it('a share that leaves too little for the others stays as it was', () => {
  // The next one takes up the difference, here 50. In the second case 60 and 41 exceed 100, so all
  // shares stay. In the third nobody follows, so the total may fall short at 70.
  expect(splitAgain([60, 40, 0], 100, 0, 50)).toEqual([50, 50, 0])
  expect(splitAgain([60, 40, 0], 100, 1, 41)).toEqual([60, 40, 0])
  expect(splitAgain([60, 40], 100, 1, 10)).toEqual([60, 10])
})

it('shares of goods that were taken out since can be lowered one by one', () => {
  // The shares exceed the goods of 30 from the beginning. Lowering one is accepted though 10 and
  // 40 are still too much, and the next step reaches 30. Raising 40 to 41 is turned down.
  expect(splitAgain([60, 40], 30, 0, 10)).toEqual([10, 40])
  expect(splitAgain([10, 40], 30, 1, 20)).toEqual([10, 20])
  expect(splitAgain([10, 40], 30, 1, 41)).toEqual([10, 40])
})

// Ten or eleven digits with a leading 0 pass; nine digits or a country code don't.
it.each([
  ['07700900123', true],
  ['0770090012', true],
  ['077009001', false],
  ['+4477009001', false],
])('%s is a mobile number: %s', (number, isOne) => expect(isMobile(number)).toBe(isOne))
