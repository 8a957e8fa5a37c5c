/*
 * Turns the record's endorsement buttons into status updates, in one of two orders. If a button's
 * note is mandatory, the note form opens first and the status travels in the callback given to it.
 * Otherwise the status goes out at once, and the note form follows only if that worked. Both
 * orders end in the same private send, which runs through the panel's change, so the incident is
 * loaded anew afterwards.
 */
import { address, constanObject } from '@/core/addresses'
import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { can } from '@/core/rights'
import type { EndorsementButton } from '@/shared/registers/incidents/details'
import { Sent } from '@/shared/forms/entries/entry'
import { isConnected } from '@/shared/registers/incidents/rating'
import type { NoteWishes } from '@/shared/records/notes/noteForm'
import type { NoteOptions, RecordNotes } from '@/shared/records/notes/recordNotes'
import { tell } from '@/ui/notices'
import { notesOf } from '../notes'
import { Panel } from './panel'

const UPDATE_INCIDENT_ENDORSE_STATUS = 123

/** What managers say about a report. Some of it needs a note first; without that nothing is sent. */
export class Endorsement extends Panel {
  /** The note that belongs to the button pressed last. */
  notes?: RecordNotes
  /** What was said since the page opened. */
  said?: Id

  /**
   * With the feature off the list is empty, whatever statuses the record carries. A record without
   * statuses gives an empty list too.
   */
  get buttons(): EndorsementButton[] {
    const { endrose_feature, endrose_status = [] } = this.incident().record
    return isOn(endrose_feature) ? endrose_status : []
  }

  captionOf({ value, button_name, selected_name }: EndorsementButton): string {
    return same(value, this.said) ? selected_name : button_name
  }

  /**
   * A type of 0, or none, means no note, so such a button just sends its value even when it is
   * marked mandatory.
   */
  async press(button: EndorsementButton): Promise<void> {
    if (!isConnected()) return
    const { type = 0, mandatory, value } = button
    const hasNote = Number(type) > 0
    if (hasNote && isOn(mandatory)) {
      const name = `“${button.button_name}” needs a note.`
      if (!can('comms', 'add')) return tell(`${name} You may not write any.`, 'failure')
      const missing = `Your note is there, but the incident is not “${button.selected_name}” yet.`
      const then = { missing, send: (sent: Sent) => this.send(value, sent) }
      await this.write({ name }, { method: type, endorsement: value, then })
    } else if ((await this.send(value)) && hasNote) {
      // A refused or repeated send gives false, and then no note form opens. The note is saved
      // after the status has already reloaded the page, so it needs a reload of its own.
      await this.write({ onSaved: () => this.incident().reload() }, { method: type, endorsement: value })
    }
  }

  private async write(options: NoteOptions, wishes: NoteWishes): Promise<void> {
    this.notes = notesOf(this.incident().id, options)
    await this.notes.add(wishes)
  }

  private send(status: Id, sent = Sent.once()): Promise<boolean> {
    return this.change(status, async () => {
      const url = address(constanObject.updateIncidentEndorseStatus, this.incident().id)
      await webRequestObject.postRequest('POST', url, { status, ...sent }, UPDATE_INCIDENT_ENDORSE_STATUS)
      // Set only after the request went through, so a refused status leaves the button with its
      // old caption.
      this.said = status
    })
  }
}
