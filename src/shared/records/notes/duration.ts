const typedForm = /^(?:(\d{1,3})\s*[h:]\s*(?:(\d{1,3})\s*m?)?|(\d{1,3})\s*m)$/i

/** The duration that somebody typed, such as "1h 30m", "2h" or "45m", as "1:30"; nothing for anything else. */
export function sentDuration(typed: string): string | undefined {
  const [fits, hours = 0, minutes = 0, onlyMinutes = 0] = typedForm.exec(typed.trim()) ?? []
  if (!fits) return undefined
  const all = Number(hours) * 60 + Number(minutes) + Number(onlyMinutes)
  return `${Math.floor(all / 60)}:${String(all % 60).padStart(2, '0')}`
}

/** A duration such as "1:30" the way people type it. */
export function typedDuration(sent: string): string {
  const [hours = 0, minutes = 0] = sent.split(':').map(Number)
  return [hours && `${hours}h`, minutes && `${minutes}m`].filter(Boolean).join(' ')
}
