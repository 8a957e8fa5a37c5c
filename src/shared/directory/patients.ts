import type { Id } from '@/core/ids'

/** Patients have profiles among those of staff, and are told apart by their ids. */
export const FIRST_PATIENT = 20_000_001

export const isPatient = (id?: Id) => Number(id) >= FIRST_PATIENT
