import type { AskedQuestion } from './asked'

/** Makes these the chosen options: of several that may hold together, only those that changed are pressed. */
export function choosePositions(asked: AskedQuestion, positions: readonly number[]): void {
  const before = asked.chosen
  if (asked.question.type !== 2) {
    if (positions.length) asked.choose(positions[0]!)
    else asked.clear()
    return
  }
  const pressed = [
    ...before.filter((position) => !positions.includes(position)),
    ...positions.filter((position) => !before.includes(position)),
  ]
  for (const position of pressed) asked.choose(position)
}
