import { address, constanObject } from '@/core/addresses'
import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { can } from '@/core/rights'
import type { EndorsementButton } from '@/shared/registers/incidents/details'
import { isConnected } from '@/shared/registers/incidents/rating'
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
  /** What has its note already, and only failed to be sent itself. */
  private noted?: Id

  get buttons(): EndorsementButton[] {
    const { endrose_feature, endrose_status = [] } = this.incident().record
    return isOn(endrose_feature) ? endrose_status : []
  }

  captionOf({ value, button_name, selected_name }: EndorsementButton): string {
    return same(value, this.said) ? selected_name : button_name
  }

  async press(button: EndorsementButton): Promise<void> {
    if (!isConnected()) return
    const { type = 0, mandatory, value } = button
    const hasNote = Number(type) > 0
    if (hasNote && isOn(mandatory) && !same(this.noted, value)) {
      const name = `“${button.button_name}” needs a note.`
      if (!can('comms', 'add')) return tell(`${name} You may not write any.`, 'failure')
      await this.write(type, { name, onSaved: () => this.sendNoted(button) })
    } else if ((await this.send(button)) && hasNote && !isOn(mandatory)) {
      await this.write(type, { onSaved: () => this.incident().reload() })
    }
  }

  private async write(method: Id, options: NoteOptions): Promise<void> {
    this.notes = notesOf(this.incident().id, options)
    await this.notes.add({ method })
  }

  private sendNoted(button: EndorsementButton): Promise<boolean> {
    this.noted = button.value
    return this.send(button)
  }

  private send({ value }: EndorsementButton): Promise<boolean> {
    const { id } = this.incident()
    return this.change(value, async () => {
      const url = address(constanObject.updateIncidentEndorseStatus, id)
      await webRequestObject.postRequest('POST', url, { status: value }, UPDATE_INCIDENT_ENDORSE_STATUS)
      this.noted = undefined
      this.said = value
    })
  }
}
