/*
 * Checks that a file added to an answer waits in the queue until it is removed again.
 */
import { expect, it } from 'vitest'
import { readQueue } from '@/shared/outbox/queue'
import { openSample } from '../model/sampleForm'
import { QuestionStep } from './questionStep'

it('keeps the files of an answer for sending, under the question and the category', async () => {
  const { form, report } = await openSample({ category: 1, outcome: 5, type: 9 })
  // Entering comes first because it sets asked, which addFile needs.
  const step = new QuestionStep(form, 101)
  step.enter()
  const file = { id: 8, title: 'gate.jpg', src: new File(['…'], 'gate.jpg') }

  await step.addFile(step.asked!, file)
  // The ids arrive as strings, and questionId joins question 101 and category 1.
  expect((await readQueue()).createReportFiles).toMatchObject([
    {
      moduleId: '2',
      tempId: '8',
      incidentTempId: String(report.tempId),
      fileType: 'image',
      questionId: '101|1',
    },
  ])
  await step.removeFile(file)
  expect((await readQueue()).createReportFiles).toEqual([])
})
