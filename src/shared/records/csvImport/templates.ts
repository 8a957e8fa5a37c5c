import type { ModuleRole } from '@/core/modules'
import { can } from '@/core/rights'

export interface Template {
  /** Names the file that is handed out. */
  name: string
  label: string
  url: string
}

/** What can be imported: to which module its records belong, and which setting has its address. */
const kinds = {
  Incident: ['incidentReport', 'awsImportURL'],
  Product_Stock: ['incidentReport', 'awsStockImportURL'],
  Offender: ['offender', 'awsOffenderImportURL'],
  Vehicle: ['vehicle', 'awsVehicleImportURL'],
  Victims: ['victimWitness', 'awsVictimsImportURL'],
  Witnesses: ['victimWitness', 'awsWitnessesImportURL'],
} satisfies Record<string, [ModuleRole, keyof typeof APP_CONFIG & `aws${string}ImportURL`]>

export type TemplateName = keyof typeof kinds

/** The templates that this deployment has an address for, and whose records the person may add. */
export function offeredTemplates(names: readonly TemplateName[]): Template[] {
  return names.flatMap((name) => {
    const [module, setting] = kinds[name]
    const url = APP_CONFIG[setting]
    return url && can(module, 'add') ? [{ name, label: name.replace('_', ' '), url }] : []
  })
}
