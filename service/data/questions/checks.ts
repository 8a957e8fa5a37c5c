import type { Part } from './define'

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
]
