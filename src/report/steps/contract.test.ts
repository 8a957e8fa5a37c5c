/*
 * Tests how the form drives its steps, with two small steps that stand in for the sample's own:
 * one hands a name over, the other switches between a list and a form. `open` builds a form around
 * them, optionally from a left state or a lenient configuration. The tests then press Next, Back
 * and Submit, and look at the page shown, the errors, the banner and what the outbox has sent.
 */
import { expect, it } from 'vitest'
import { fields } from '@/shared/questions/formFields'
import { notices } from '@/ui/notices'
import { openSample, sampleConfiguration, sampleSteps } from '../../../tests/support/report/sampleForm'
import type { IncidentConfiguration } from '../model/configuration'
import type { FormState } from '../model/reportForm'
import { defineStep, ReportStep, type StepDefinition } from './contract'

const view = () => Promise.reject(new Error('Tests show no views.'))

/** Looks for the police officer, in a list and a form. */
class Officer extends ReportStep {
  /**
   * Kept by the form under the step's field, so it comes back with the packed form and counts as
   * unsaved once it differs from this blank.
   */
  readonly typed = this.keep({ name: '', photos: [] as object[] })
  isDown = false

  /**
   * May run before the officer's page is shown: the pane chosen here is the view that the page
   * opens with.
   */
  add(name: string) {
    this.typed.name = name
    this.pane = 'form'
  }
  override missing() {
    return { name: !this.form.report.securityIncident?.respondingOfficer && 'Who came?' }
  }
  override next() {
    if (this.isDown) throw new Error('The list did not come.')
    // From the list the form may move on. From the inner form the press only leads back to the
    // list, so it answers false and the page stays.
    if (this.pane !== 'form') return true
    this.pane = ''
    return false
  }
  override back() {
    return this.next()
  }
}

class Informed extends ReportStep {
  override next() {
    this.form.stepOf<Officer>(fields.policeOfficer)?.add('PC Hale')
    this.form.show(fields.policeOfficer)
    // The step has already shown the other page itself; true would make the form move on once
    // more.
    return false
  }
}

/** Behind the question about the police stands the officer's page. */
async function open(left?: FormState, lenient = false, ...more: StepDefinition[]) {
  const own = [
    { field: fields.police, step: Informed, view },
    { field: fields.policeOfficer, step: Officer, view },
  ].map(defineStep)
  // The sample's steps for these two fields are left out, so that the ones above are the ones
  // asked.
  const others = sampleSteps.filter(({ field }) => !own.some((step) => step.field === field))
  const incident = {
    ...sampleConfiguration.incident,
    skip_validation: Number(lenient),
  } as IncidentConfiguration
  const start = { category: 1, outcome: 5, type: 9, left }
  const sample = await openSample(start, { ...sampleConfiguration, incident }, [...more, ...own, ...others])
  const { form } = sample
  // A form that was left opens where it was, and showing a page here would hide that.
  if (!left) form.show(fields.police)
  return { ...sample, officer: form.stepOf<Officer>(fields.policeOfficer)! }
}

it('a step hands over to another, whose views count as pages, and whose own state outlives the form', async () => {
  const { form, officer } = await open()
  const before = form.sight
  await form.next()
  expect([form.page?.fields, officer.pane, officer.typed.name]).toEqual([
    [fields.policeOfficer],
    'form',
    'PC Hale',
  ])
  expect(form.sight).not.toBe(before)
  await form.save()
  // Saving the report doesn't settle the half-filled form: the typed name still differs from its
  // blank.
  expect(form.asksBeforeLeaving).toBe(true)

  // What was refused in one view is no mistake in the next.
  await form.next()
  expect(officer.errors).toEqual({ name: 'Who came?' })
  // Each change of pane clears the mark, so coming back to the same view shows no old error.
  officer.pane = ''
  officer.pane = 'form'
  expect(officer.errors).toEqual({})

  // Packed before `discard`, which throws the kept state away.
  const left = JSON.parse(form.packed)
  await form.discard()
  expect(form.asksBeforeLeaving).toBe(false)

  const again = await open(left)
  expect([again.officer.pane, again.officer.typed.name]).toEqual(['form', 'PC Hale'])
  await again.form.back()
  expect([again.form.page?.fields, again.officer.pane]).toEqual([[fields.policeOfficer], ''])
})

it('a step that fails refuses and says why; where nobody is held up it is told in passing', async () => {
  const { form, officer, report } = await open()
  form.show(fields.policeOfficer)
  await form.next()
  expect(officer.errors).toEqual({ name: 'Who came?' })
  // An empty officer is enough for `missing`, so the press now gets as far as `next`, which
  // throws.
  report.securityIncident = { respondingOfficer: {} }
  officer.isDown = true
  await form.next()
  expect([form.page?.fields, form.banner]).toEqual([[fields.policeOfficer], ['The list did not come.']])
  // Back runs the same failing `next`, and still leaves the page.
  await form.back()
  expect(form.page?.fields).toEqual([fields.police])

  const { form: free, officer: other } = await open(undefined, true)
  other.isDown = true
  free.show(fields.policeOfficer)
  await free.next()
  // Here neither the missing name nor the failure holds anybody up: the form goes on to the
  // comment and the reason appears as a notice.
  expect([free.page?.fields, notices.at(-1)?.text]).toEqual([[fields.comment], 'The list did not come.'])
})

it('a report goes out only when no page lacks anything, and opens the first that does', async () => {
  const { form, outbox, report } = await open()
  form.show(fields.comment)
  await form.submit()
  expect([form.page?.fields, form.banner.length, outbox.sent]).toEqual([[101], 1, []])
  report.answers.ask(101)!.choose(1)
  form.show(fields.comment)
  await form.submit()
  expect(form.page?.fields).toEqual([fields.policeOfficer])
  report.securityIncident = { respondingOfficer: {} }
  await form.submit()
  expect(outbox.sent).toHaveLength(1)
})

it.each([0, 1])(
  'an edit is held up by what it took away, not by what was never there (%i)',
  async (skips) => {
    const stored = {
      incidentId: 42,
      isDraft: 0,
      categoryID: 1,
      outcomeID: 5,
      typeId: 9,
      report_title: 'Gate',
    }
    const incident = { ...sampleConfiguration.incident, skip_validation: skips } as IncidentConfiguration
    const { form, outbox, report } = await openSample({ stored }, { ...sampleConfiguration, incident })
    report.report_title = 'North gate'
    // Question 102 refuses this text, though it had no answer in the stored incident.
    report.answers.ask(102)!.write('no address')
    form.show(fields.comment)
    await form.submit()
    // Where validation is skipped, Submit doesn't open the page by itself; `form.gap` says where
    // to jump.
    if (skips) await form.jump(form.gap!)
    expect([form.page?.fields, outbox.sent]).toEqual([[102, 103], []])
    // Empty again, as it was stored, so nothing is held against the edit any more.
    report.answers.ask(102)!.write('')
    await form.submit()
    expect(outbox.sent).toHaveLength(1)
  },
)

it('of several steps for a field the configuration chooses one', async () => {
  class Advanced extends ReportStep {}
  const when = ({ accessLevel }: { accessLevel: number }) => accessLevel === 2
  const { form } = await open(
    undefined,
    false,
    defineStep({ field: fields.policeOfficer, step: Advanced, view, when }),
  )
  expect(form.stepOf(fields.policeOfficer)).toBeInstanceOf(Advanced)
  // With level 1 the condition fails, and the step without a condition takes the field over, in a
  // form that is already open.
  form.configure({ accessLevel: 1 })
  expect(form.stepOf(fields.policeOfficer)).toBeInstanceOf(Officer)
})
