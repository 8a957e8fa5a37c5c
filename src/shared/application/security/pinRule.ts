export const PIN_LENGTH = 6

/** Whether others would guess a PIN too soon: digits in a row, upwards or downwards, or a digit that comes twice. */
export function isWeakPin(pin: string): boolean {
  const run = (step: number) => [...pin].map((_, index) => Number(pin[0]) + step * index).join('')
  return new Set(pin).size < pin.length || pin === run(1) || pin === run(-1)
}
