/*
 * Measures how long the report form takes to follow a change when it has very many questions. It
 * builds a synthetic form, chooses every option of every parent question, walks through the pages
 * with Next, and then times a refused step, the check before leaving and the packing of a change.
 * The order matters: the walk needs the answers given before it, and the last two timings need the
 * save.
 */
import { watchEffect } from 'vue'
import type { QuestionRecord } from '@/shared/questions/question'
import type { IncidentConfiguration } from './configuration'

const texts = ['One', 'Two', 'Three']

/** Two hundred questions, five to a page unless said otherwise; every second one brings two children for each option. */
function largeForm(perPage = 5) {
  const records: QuestionRecord[] = []
  // Every record is alike but for its id, its place as parent or child and the children that its
  // options bring.
  const add = (question_id: number, is_child: string, childquestionsbyoption = '') =>
    records.push({
      question_id,
      question_type: 3,
      question_title: `Question ${question_id}`,
      question_man: 1,
      questionoptions: JSON.stringify(texts),
      is_child,
      childquestionsbyoption,
      use_fieldsetoption: '1',
      fieldset_display_options: '[["other"],[],[]]',
      questionIncidentCategory: ',1,',
      questionOutcomes: '{"5":[9],"keyseq":[[5]]}',
    })
  const parents = Array.from({ length: 200 }, (_, position) => position + 1)
  for (const id of parents) {
    // Six ids for each parent, apart from all others: question 3 gets 1030 to 1035, two for each
    // option, and parents end at 200.
    const children = texts.map((_, option) =>
      [0, 1].map((child) => String(1000 + id * 10 + option * 2 + child)),
    )
    // Spreading the array into an object makes the option positions its keys: "0", "1" and "2".
    // With 100 odd parents of six children each, there are 800 records.
    add(id, '0', id % 2 ? JSON.stringify({ ...children }) : '')
    if (id % 2) for (const child of children.flat()) add(Number(child), '1')
  }
  // A 0 in the sequence ends a page. With five to a page it follows 5, 10 and so on; with 200 it
  // follows only the last question.
  const tab = {
    config: { pk_incident_report_tabs: 1 },
    fieldset_sequence: ['all'],
    fieldset: {
      all: {
        config: { type: 'dynamic', pk_incident_report_fieldset: 'all' },
        grp_title: 'All questions',
        field_sequence: parents.flatMap((id) => (id % perPage ? [id] : [id, 0])),
      },
    },
  }
  const incident = {
    incident_tabs: { incident_report_tabs_sequence: [1], 1: tab },
    outcome_type_link: [{ outcome_id: 5, type_id: 9, fieldset_id: ['other'] }],
  } as unknown as IncidentConfiguration
  return { records, incident, parents }
}

export default {
  name: 'The report form with 200 questions and their children',
  async run(): Promise<Record<string, string>> {
    const { openSample, sampleConfiguration } = await import('../../../tests/support/report/sampleForm')
    const { readQuestions } = await import('@/shared/questions/question')
    const { records, incident, parents } = largeForm()
    // Takes synchronous work only: a promise would come back before its work is done, so the steps
    // with await are timed by hand.
    const timed = <T>(work: () => T) => {
      const began = performance.now()
      return [work(), performance.now() - began] as const
    }
    const [questions, reading] = timed(() => readQuestions(records))
    const configuration = { ...sampleConfiguration, incident, questions }
    const { form, report } = await openSample({ category: 1, outcome: 5, type: 9 }, configuration)

    const shown = () => [form.pages, form.counts, form.entries, form.tabs, form.isLast, form.progress]
    // A view watches what it shows.
    const stop = watchEffect(shown)
    const times = parents.flatMap((id) => {
      const asked = report.answers.ask(id)!
      return [0, 1, 2].map((option) => {
        // The getters are read inside the measured work because the watcher runs later, from Vue's
        // queue, and its work would not be counted.
        const [, time] = timed(() => {
          asked.choose(option)
          return shown()
        })
        return time
      })
    })
    stop()
    // The results are picked by position, hence the sorting: of 600 times, number 300 is the
    // middle and 594 leaves five slower ones.
    times.sort((a, b) => a - b)
    // The children need answers too, since the loop below ends only when Next gets as far as the
    // last page.
    for (const id of parents) for (const child of report.answers.find(id)!.children) child.choose(0)
    const moves: number[] = []
    while (!form.isLast) {
      const began = performance.now()
      await form.next()
      shown()
      moves.push(performance.now() - began)
    }
    // The number of presses may be odd, so its half is cut to a whole position below.
    moves.sort((a, b) => a - b)
    // The same questions fit this form because the ids don't depend on the page size. Nothing is
    // answered in it, so Next is refused.
    const long = await openSample(
      { category: 1, outcome: 5, type: 9 },
      { ...configuration, incident: largeForm(parents.length).incident },
    )
    const began = performance.now()
    await long.form.next()
    const refusal = performance.now() - began
    // From now on each change is compared with what was saved.
    await form.save()
    const [, leaving] = timed(() => form.asksBeforeLeaving)
    // As after every change before it.
    void form.packed
    const [, keeping] = timed(() => {
      report.answers.ask(1)!.choose(0)
      return form.packed
    })
    const milliseconds = (time: number) => `${time.toFixed(2)} ms`
    return {
      [`${records.length} questions read`]: milliseconds(reading),
      'after an answer, everything worked out again': milliseconds(times[times.length / 2]),
      'the slowest but one in a hundred': milliseconds(times[Math.floor(times.length * 0.99)]),
      'a press of Next': milliseconds(moves[(moves.length / 2) | 0]),
      'the slowest of them': milliseconds(moves.at(-1)!),
      'a refused one, with all questions on one page': milliseconds(refusal),
      'whether leaving would lose something': milliseconds(leaving),
      'what is kept on the device after a change': milliseconds(keeping),
    }
  },
}
