/*
 * Asks about a disturbance on two pages: first what it was and who called, then when it usually
 * happens.
 */
import type { Part } from './define'

/**
 * The format of 9003 is stored as validation type '2'; 9002 has none.
 */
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
      [{ id: 9011, ask: 'When does it usually happen?', as: 'timetable' }],
    ],
  },
]
