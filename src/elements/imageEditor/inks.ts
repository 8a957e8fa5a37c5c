/** Colours to draw and write with, that stand out on photos. */
export const inks = {
  Red: '#e5172f',
  Orange: '#f7761b',
  Yellow: '#ffd60a',
  Green: '#21b34b',
  Blue: '#1d7bf2',
  White: '#ffffff',
  Black: '#101418',
}
