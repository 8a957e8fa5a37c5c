/*
 * Holds the questions about property and checks as plain data, in one list for each of two
 * organisations. A part names the types of report it belongs to and has pages, each of them a list
 * of questions. Questions may hang on an option of another question, so what is asked depends on
 * the answers.
 */
import type { Part } from './define'

/**
 * No id occurs twice, neither among the parts nor among the questions, nested ones included. An
 * option is plain text, or an object if choosing it leads to more questions: "Fail" for the fire
 * door brings 5002 and 5004, while "Pass" brings nothing. What is required there, like 5002,
 * belongs to that option alone. A part may serve several types, as "The round" does for opening
 * checks and patrols.
 */
export const property: Part[] = [
  {
    id: 12,
    title: 'The vehicle',
    types: ['vehicle'],
    group: 2,
    pages: [
      [
        { id: 5601, ask: 'Registration number', as: 'line', required: true },
        { id: 5602, ask: 'Photo of the number plate', as: 'photo' },
        { id: 5603, ask: 'Since when has it stood there?', as: 'moment', format: 'day' },
      ],
    ],
  },
  {
    id: 13,
    title: 'The property',
    types: ['lostProperty'],
    pages: [
      [
        { id: 5611, ask: 'What is it?', as: 'text', required: true },
        {
          id: 5612,
          ask: 'Do you know the owner?',
          as: 'one',
          options: [
            {
              text: 'Yes',
              asks: [
                { id: 5613, ask: 'E-mail of the owner', as: 'line', format: 'email' },
                { id: 5614, ask: 'Postcode of the owner', as: 'line', format: 'postcode' },
              ],
            },
            'No',
          ],
        },
      ],
    ],
  },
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
]

/** The second organisation keeps a log of its estates. */
export const estate: Part[] = [
  {
    id: 21,
    title: 'The disturbance',
    types: ['disturbance'],
    pages: [
      [
        {
          id: 9001,
          ask: 'What disturbed people?',
          as: 'dropDown',
          required: true,
          options: ['Noise', 'A quarrel', 'An animal', 'Rubbish', 'Something else'],
        },
        { id: 9002, ask: 'Who called you?', as: 'line' },
        { id: 9003, ask: 'Their telephone', as: 'line', format: 'telephone' },
      ],
      [{ id: 9011, ask: 'When does it usually happen?', as: 'week' }],
    ],
  },
]
