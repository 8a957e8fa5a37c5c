/*
 * Totals the products linked to an incident, by quantity and by value, and brings the equipment
 * lines of its report into one shape. Products come from the store, equipment from what was sent.
 */
import { listOf } from '../../../../src/core/compare'
import { linkedProducts } from '../../records/links'
import type { DetailPart } from '../details'

interface Line {
  unit_value: number
  quantity: number
  recovered_qty: number
  damaged_qty: number
}

/** What was taken, lost or damaged, and the equipment that was used up. */
const goods: DetailPart = ({ store, incident, report }) => {
  const products = linkedProducts(store, [incident.id]) as unknown as Line[]
  // Rounds to two decimals after adding, because sums of fractions drift: 0.1 + 0.2 gives
  // 0.30000000000000004, which becomes 0.3. Without products the sum is 0.
  const sum = (amount: (line: Line) => number) =>
    Math.round(products.reduce((total, line) => total + amount(line), 0) * 100) / 100
  return {
    linked_products: {
      products,
      recovered_products_quantity: sum((line) => line.recovered_qty),
      recovered_products_value: sum((line) => line.recovered_qty * line.unit_value),
      damaged_products_quantity: sum((line) => line.damaged_qty),
      damaged_products_value: sum((line) => line.damaged_qty * line.unit_value),
      total_products_quantity: sum((line) => line.quantity),
      total_products_value: sum((line) => line.quantity * line.unit_value),
    },
    linked_equipment_incident: equipmentOf(report.linked_equipment_incident),
  }
}
export default goods

interface EquipmentLine {
  equipment_assetNumber?: number | string
  equipment_status?: number | string
  equipment_quantity?: number | string
  subTotal?: number | string
}

/**
 * Lines come as they were sent: empty ones are dropped, missing texts become '' and a quantity
 * such as 'two' becomes 0.
 */
const equipmentOf = (lines: unknown) =>
  listOf(lines as EquipmentLine[])
    .filter(Boolean)
    .map((line) => ({
      status_vtk: String(line.equipment_status ?? ''),
      asset_no_vtk: String(line.equipment_assetNumber ?? ''),
      equipment_quantity: Number(line.equipment_quantity) || 0,
      equipment_sub_total: Number(line.subTotal) || 0,
    }))
