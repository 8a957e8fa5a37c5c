const typedForm =
  /^(?=\d)(?:(\d{1,3}(?:[.,]\d{1,2})?)\s*(?:h(?:(?:ou)?rs?)?|:)\s*)?(?:(\d{1,3})\s*(?:m(?:in(?:ute)?s?)?)?)?$/i

/** The duration that somebody typed, such as "1h 30m", "1.5h", "45 min" or "45", as "1:30"; nothing for anything else. */
export function sentDuration(typed: string): string | undefined {
  const [fits, hours = '0', minutes = 0] = typedForm.exec(typed.trim()) ?? []
  if (!fits) return undefined
  const all = Math.round(Number(hours.replace(',', '.')) * 60) + Number(minutes)
  return `${Math.floor(all / 60)}:${String(all % 60).padStart(2, '0')}`
}

/** A duration such as "1:30" the way people type it. */
export function typedDuration(sent: string): string {
  const [hours = 0, minutes = 0] = sent.split(':').map(Number)
  return [hours && `${hours}h`, minutes && `${minutes}m`].filter(Boolean).join(' ')
}
