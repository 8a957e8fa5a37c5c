import type { ModuleRole } from '@/core/modules'
import { can } from '@/core/rights'

export interface Template {
  /** Names the file that is handed out. */
  name: string
  label: string
  url: string
  /** Words by which a file's name tells what it holds, where its columns fit several templates. */
  words: string[]
}

interface Kind extends Omit<Template, 'name' | 'url'> {
  module: ModuleRole
  setting: keyof typeof APP_CONFIG & `aws${string}ImportURL`
}

const kinds = {
  Incident: {
    label: 'Incident',
    module: 'incidentReport',
    setting: 'awsImportURL',
    words: ['incident'],
  },
  Product_Stock: {
    label: 'Product Stock',
    module: 'incidentReport',
    setting: 'awsStockImportURL',
    words: ['product', 'stock'],
  },
  Offender: {
    label: 'Offender',
    module: 'offender',
    setting: 'awsOffenderImportURL',
    words: ['offender'],
  },
  Vehicle: { label: 'Vehicle', module: 'vehicle', setting: 'awsVehicleImportURL', words: ['vehicle'] },
  Victims: { label: 'Victims', module: 'victimWitness', setting: 'awsVictimsImportURL', words: ['victims'] },
  Witnesses: {
    label: 'Witnesses',
    module: 'victimWitness',
    setting: 'awsWitnessesImportURL',
    words: ['witnesses'],
  },
} satisfies Record<string, Kind>

export type TemplateName = keyof typeof kinds

/** The templates that this deployment has an address for, and whose records the person may add. */
export function offeredTemplates(names: readonly TemplateName[]): Template[] {
  return names.flatMap((name) => {
    const { label, module, setting, words } = kinds[name]
    const url = APP_CONFIG[setting]
    return url && can(module, 'add') ? [{ name, label, url, words }] : []
  })
}
