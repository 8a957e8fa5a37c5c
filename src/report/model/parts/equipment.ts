/*
 * Holds the equipment lines of a report. They begin as an empty list, and are sent and restored
 * unchanged under one member name.
 */
import type { Id } from '@/core/ids'
import { lineName, type Line } from '@/core/laidOver'
import { fields } from '@/shared/questions/formFields'
import { definePart } from '../reportPart'

export interface EquipmentLine extends Line {
  rowType?: 'add' | 'save'
  equipment_assetNumber?: Id
  equipment_description?: string
  equipment_status?: Id
  equipment_quantity?: Id
  equipment_approxValue?: Id
  subTotal?: Id
}

declare module '../reportPart' {
  interface ReportState {
    linked_equipment_incident: EquipmentLine[]
  }
  interface StoredReport {
    linked_equipment_incident?: EquipmentLine[]
  }
}

export default definePart({
  lists: [
    {
      of: ({ linked_equipment_incident: lines }) => lines,
      // Puts a whole new list in place of the old one, so a caller has to pass the lines that stay
      // as well.
      put: (report, lines) => void (report.linked_equipment_incident = lines),
      // A line goes by the name that `lineName` gives it, not by its asset number, which may be
      // missing.
      namesOf: (line) => [lineName(line)],
      numbered: true,
    },
  ],
  askedBy: [fields.equipment],
  start: () => ({ linked_equipment_incident: [] }),
  send: ({ linked_equipment_incident }) => ({ linked_equipment_incident }),
  restore: {
    linked_equipment_incident: (lines, report) => void (report.linked_equipment_incident = lines),
  },
})
