/*
 * Lists what may happen on the estate, for `inventor` to make reports of. Each story's `at` has to
 * name areas that the organisation's venues have, and its `weight` becomes priority or severity
 * where the category uses them. None sets `often`, so each counts once.
 */
import type { Story } from './story'

/**
 * Stories without `hours` fall between 8:00 and 21:59; the loud music comes between 22:00 and
 * 23:59.
 */
export const estate: Story[] = [
  {
    type: 'disturbance',
    outcome: 'dealtWith',
    weight: 1,
    at: ['Entrance'],
    title: 'Loud music late at night',
    text: 'The guests closed their windows when they were asked.',
    hours: [22, 23],
  },
  {
    type: 'disturbance',
    outcome: 'dealtWith',
    weight: 1,
    at: ['Entrance'],
    title: 'Dog off the lead',
    text: 'The owner has read the house rules again.',
  },
  {
    type: 'disturbance',
    outcome: 'dealtWith',
    weight: 1,
    at: ['Car park'],
    title: 'Three cars for one lodge',
    text: 'Two of them are parked at the farm now.',
  },
  {
    type: 'disturbance',
    outcome: 'dealtWith',
    weight: 2,
    at: ['Shop floor'],
    title: 'Quarrel in the shop',
    text: 'Two guests wanted the last bag of charcoal. In the end they shared it.',
  },
  {
    type: 'disturbance',
    outcome: 'dealtWith',
    weight: 2,
    at: ['Car park'],
    title: 'Sheep on the drive',
    text: 'The farmer came with his dog and took them home.',
  },
]
