import type {
  CategoryOutcomeTypeList,
  FormConfiguration,
  IncidentConfiguration,
} from '@/report/model/configuration'
import { ReportForm, type Start } from '@/report/model/reportForm'
import { steps } from '@/report/steps'
import type { ReportStep } from '@/report/steps/contract'
import { fields } from '@/shared/questions/formFields'
import { sampleConfiguration, SampleOutbox } from './sampleForm'

/** How tests open the steps as they are, without a server. */

export const classification: CategoryOutcomeTypeList = {
  category: [
    { pk_incident_category: 1, name: 'Theft', outcomeId: [5, 6] },
    { pk_incident_category: 2, name: 'Safety', outcomeId: [6] },
    { pk_incident_category: 3, name: 'Closed', outcomeId: [6], read_only: 1, read_only_access_level: [2] },
  ],
  outcome: [
    { id_otc: 5, typeId: [9, 10] },
    { id_otc: 6, typeId: [9] },
  ],
  type: [
    { id_it: 9, name_it: 'Shop', catId: [1, 2] },
    { id_it: 10, name_it: 'Door', catId: [1, 2] },
  ],
}

/** A form with these pages of one or more fields, and the last page of every form. */
export async function openPages<Step extends ReportStep>(
  pages: number[][],
  { start, ...more }: Partial<FormConfiguration & { start: Start; skip_validation: 1 }> = {},
) {
  const sequence = [...pages, [fields.thankYou]].flatMap((page) => [...page, 0])
  const config = { type: 'static', fieldset_name: 'All', pk_incident_report_fieldset: 'all' } as const
  const incident = {
    incident_tabs: {
      incident_report_tabs_sequence: [1],
      1: {
        config: { pk_incident_report_tabs: 1 },
        fieldset_sequence: ['all'],
        fieldset: { all: { config, field_sequence: sequence } },
      },
    },
    skip_validation: more.skip_validation,
  } as unknown as IncidentConfiguration
  const configuration = { ...sampleConfiguration, classification, ...more, incident }
  const outbox = new SampleOutbox()
  const form = new ReportForm(configuration, { steps, outbox }, start)
  await form.open()
  return { form, outbox, report: form.report, step: form.steps[0] as Step }
}

/** The step that the form shows. */
export const shown = <Step>(form: ReportForm) => form.steps[0] as Step
/** The field that tells which page the form shows. */
export const field = (form: ReportForm) => form.page?.fields[0]
