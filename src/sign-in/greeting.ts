/** The part of the day that a greeting names. */
export function partOfDay(hour: number): 'Morning' | 'Afternoon' | 'Evening' {
  return hour < 12 ? 'Morning' : hour < 16 ? 'Afternoon' : 'Evening'
}
