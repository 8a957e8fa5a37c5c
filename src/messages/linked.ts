/*
 * Turns the records that a message is linked to into sections of links, in a fixed order from
 * offenders to incidents. Each list on the message goes through listOf and is then mapped row by
 * row, by a shared link helper where there is one, or else to a link built here from module, id
 * and title. The finished sections are handed to filled together, and what it returns is the
 * result.
 */
import { listOf } from '@/core/compare'
import { moduleName } from '@/core/menus'
import { modules } from '@/core/modules'
import { incidentLink, offenderLink, staffLink, vehicleLink } from '@/shared/records/links'
import { filled, fullName, type RecordSection } from '@/shared/records/record'
import type { MessageDetail } from './message'

/** What a message is about, by kind of record. */
export function linkedSections(message: MessageDetail): RecordSection[] {
  // A linked list may be missing or come as the empty text, and neither has a map method, hence
  // listOf around each. A person of any kind but "witness", or of none, is shown as a victim.
  return filled(
    { name: 'offenders', label: 'Offenders', links: listOf(message.linked_offender).map(offenderLink) },
    {
      name: 'people',
      label: moduleName('victimWitness', 'Victims & witnesses'),
      links: listOf(message.linked_victim_witness).map(({ id, kind, firstname_usr, lastname_usr }) => ({
        module: kind === 'witness' ? '257w' : modules.victimWitness,
        id,
        title: fullName(firstname_usr, lastname_usr),
        text: kind === 'witness' ? 'Witness' : 'Victim',
        isPerson: true,
      })),
    },
    { name: 'vehicles', label: 'Vehicles', links: listOf(message.linked_vehicle).map(vehicleLink) },
    {
      name: 'staff',
      label: 'Staff',
      links: listOf(message.linked_staff).map(({ id, firstname_usr, lastname_usr }) =>
        staffLink(id, fullName(firstname_usr, lastname_usr)),
      ),
    },
    {
      name: 'tasks',
      label: 'Tasks',
      links: listOf(message.linked_tasks).map(({ id, title }) => ({
        module: modules.taskCheckLists,
        id,
        title,
      })),
    },
    {
      name: 'conferences',
      label: moduleName('conferenceBridge', 'Conferences'),
      links: listOf(message.linked_conference).map(({ task_id, title }) => ({
        module: modules.conferenceBridge,
        id: task_id,
        title,
      })),
    },
    {
      name: 'messages',
      label: 'Messages',
      links: listOf(message.linked_inmail).map(({ message_id, message_subject }) => ({
        module: modules.inMail,
        id: message_id,
        title: message_subject,
      })),
    },
    {
      name: 'incidents',
      label: moduleName('incidentReport'),
      links: listOf(message.linked_incident).map(incidentLink),
    },
  )
}
