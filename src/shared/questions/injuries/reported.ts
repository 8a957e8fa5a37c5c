import { watch } from 'vue'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { network } from '@/core/network'
import { Screen } from '@/core/screen'
import { mayGiveWay } from '@/shared/forms/form'
import { YES } from './answers'
import { InjuryQuestionnaire } from './questionnaire'
import { injuryService } from './requests'

/** The report that is being written, as far as injuries concern it. */
interface InjuryReport {
  incidentId: Id
  incidentTempId: Id
  editing: boolean
  typeId: Id
  outcomeID: Id
  asksInjuries?: AsksInjuries
}

/** Whether reports of a type and outcome ask who was hurt, as the server said last. */
export interface AsksInjuries {
  typeId: Id
  outcomeID: Id
  applies: boolean
}

/** Somebody whom the report names. */
export interface ReportedPerson {
  id_usr?: Id
  /** 1 or 0; missing until somebody says it. */
  is_injury?: Id
}

/**
 * Who was hurt among the people whom a report names. The report itself says yes or no; how they were hurt is kept by the
 * server, which forgets it when the report arrives with a no.
 */
export class ReportInjuries extends Screen {
  questionnaire?: InjuryQuestionnaire
  isOpen = false
  private readonly asked = new Loaded(async (signal) => {
    const { typeId, outcomeID } = this.report
    const applies = await injuryService.applies(typeId, outcomeID, signal)
    this.report.asksInjuries = { typeId, outcomeID, applies }
  })

  constructor(private readonly report: InjuryReport) {
    super()
    this.until(
      watch(
        () => network.online,
        (online) => online && this.asked.state === 'failed' && this.asked.refresh(),
      ),
    )
    this.until(() => this.questionnaire?.leave())
  }

  /** Whether reports such as this one ask who was hurt. */
  get apply(): boolean {
    return this.isKnown && this.report.asksInjuries!.applies
  }

  private get isKnown(): boolean {
    const { asksInjuries: known, typeId, outcomeID } = this.report
    return !!known && known.typeId === typeId && known.outcomeID === outcomeID
  }

  /** To be called each time the page is shown: another type may ask otherwise. */
  async enter(): Promise<void> {
    if (!this.isKnown) await this.asked.refresh()
  }

  /** Says whether somebody was hurt, and asks how; without a network that can be told later. */
  answer(person: ReportedPerson, hurt: number): void {
    person.is_injury = hurt
    if (hurt === YES && network.online) this.open(person)
  }

  open({ id_usr: person }: ReportedPerson): void {
    if (!mayGiveWay(this.questionnaire)) return
    this.isOpen = true
    const { editing, incidentId, incidentTempId } = this.report
    const incident = editing ? incidentId : incidentTempId
    const before = this.isAbout(person) && this.questionnaire?.begun ? this.questionnaire : undefined
    this.questionnaire?.leave()
    this.questionnaire = new InjuryQuestionnaire({ person: person!, incident }, { editing })
    // Whoever closed it halfway goes on where they were.
    if (before) Object.assign(this.questionnaire, { page: before.page, region: before.region })
  }

  /** Whether the questionnaire is somebody's. */
  isAbout(person: Id | undefined): boolean {
    return same(this.questionnaire?.subject.person, person)
  }
}
