/** What kind of thing something is, at a glance; theme.css has a class `tone-…` with the colours of each. */
export type Tone = 'accent' | 'danger' | 'success' | 'info' | 'warning' | 'neutral'
