/*
 * Defines the questions for routine checks: a fire door, a round of the site and an audit. It is
 * plain data that questionRecords flattens, putting each question before those that its options
 * bring. A bad answer brings questions about the details, while a good one brings none. The audit
 * also gives its options scores, and its last page lets one question be answered again and again.
 */
import type { Part } from './define'

/**
 * Options are linked to their questions by position and id: 5001 is stored with
 * 'Pass|Fail#5002#5004', so the records run 5001, 5002, 5004. A plain string is an option that
 * brings nothing. In 5811 'No' scores 0 and still counts, whereas 'There is none' is marked as
 * excluded. 5821 repeats itself, as its again names no other questions.
 */
export const checks: Part[] = [
  {
    id: 14,
    title: 'The fire door',
    types: ['fireDoorCheck'],
    group: 1,
    pages: [
      [
        {
          id: 5001,
          ask: 'Does the door close by itself?',
          as: 'one',
          required: true,
          options: [
            'Pass',
            {
              text: 'Fail',
              asks: [
                { id: 5002, ask: 'What is wrong with it?', as: 'text', required: true },
                { id: 5004, ask: 'Photo of the door', as: 'photo' },
              ],
            },
          ],
        },
      ],
    ],
  },
  {
    id: 15,
    title: 'The round',
    types: ['openingCheck', 'patrol'],
    pages: [
      [
        {
          id: 5701,
          ask: 'What did you check?',
          as: 'several',
          required: true,
          options: ['Entrances', 'Emergency exits', 'Lights', 'Toilets', 'Car park'],
        },
        {
          id: 5702,
          ask: 'Is anything broken?',
          as: 'one',
          options: [
            {
              text: 'Yes',
              asks: [
                { id: 5703, ask: 'What is broken?', as: 'text', required: true },
                { id: 5704, ask: 'Photos', as: 'files' },
              ],
            },
            'No',
          ],
        },
      ],
    ],
  },
  {
    id: 16,
    title: 'The audit',
    types: ['siteAudit'],
    pages: [
      [
        {
          id: 5801,
          ask: 'Are all emergency exits clear?',
          as: 'one',
          required: true,
          options: [
            { text: 'Yes', score: 5 },
            {
              text: 'No',
              asks: [
                { id: 5802, ask: 'Which ones are blocked?', as: 'line', required: true },
                { id: 5803, ask: 'What stands in the way?', as: 'text', required: true },
                { id: 5804, ask: 'Photo of what is in the way', as: 'photo' },
                { id: 5805, ask: 'Who was told?', as: 'line' },
              ],
            },
          ],
        },
        {
          id: 5811,
          ask: 'Is the first-aid box complete?',
          as: 'one',
          required: true,
          options: [
            { text: 'Yes', score: 3 },
            { text: 'Something is missing', score: 1 },
            { text: 'No', score: 0 },
            { text: 'There is none', hint: 'The question does not count then.', excluded: true },
          ],
        },
      ],
      [{ id: 5821, ask: 'What else has to be put right?', as: 'line', again: { limit: 5 } }],
    ],
  },
]
