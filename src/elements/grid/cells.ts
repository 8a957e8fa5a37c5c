import ActionsCell from './ActionsCell.vue'
import { filedTime, time, words, yesNo } from './cellText'
import ChipCell from './ChipCell.vue'
import type { CellComponents } from './column'
import LinkCell from './LinkCell.vue'

/** The kinds of cells that all our lists have. */
export const listCells: CellComponents = {
  emptyCellRenderer: { text: words },
  titleCellRenderer: { text: words, component: LinkCell },
  chipCellRenderer: { text: words, component: ChipCell },
  dateCellRenderer: { text: time, filed: filedTime },
  yesNoCellRenderer: { text: yesNo },
  actionCellRenderer: { component: ActionsCell },
}
