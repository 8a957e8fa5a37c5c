/** The colours by which the server and lists of venues name them, in shades that go with ours. */
const shades: Record<string, string> = {
  blue: '#1d5fa8',
  yellow: '#c99700',
  red: '#b20000',
  pink: '#c2417f',
  orange: '#d8590b',
  gray: '#5b6b79',
  green: '#17734a',
}

export const shadeOf = (color = 'gray') => shades[color] ?? color
