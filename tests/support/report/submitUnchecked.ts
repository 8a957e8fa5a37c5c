import type { ReportForm } from '@/report/model/reportForm'

interface Unchecked {
  store: (of: 'submit', isOnline: () => boolean) => Promise<void>
}

/** Submits a report past the pages that nobody has filled in. */
export const submitUnchecked = (form: ReportForm) =>
  (form as unknown as Unchecked).store('submit', () => true)
