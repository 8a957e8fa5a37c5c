/*
 * Asks the service which documents can be made of an incident. The request gets the signal of its
 * Loaded, so it can be called off.
 */
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { modules } from '@/core/modules'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType as types } from '@/core/requestTypes'

/** A kind of document that can be made of an incident. */
export interface Template {
  id_it: Id
  name_it: string
}

export const templatesOf = (incident: Id) =>
  new Loaded(async (signal) => {
    const url = address(constanObject.getDocumentTemplate, modules.incidentReport, incident)
    const answer = await webRequestObject.postRequest<{ pdfDocumentTemplate?: Template[] }>(
      'GET',
      url,
      null,
      types.getDocumentTemplate,
      { signal },
    )
    // An answer without the field counts as no templates, so whoever reads the value finds an
    // empty list.
    return answer.pdfDocumentTemplate ?? []
  })
