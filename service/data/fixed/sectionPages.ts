/*
 * Holds the pages that an organisation adds to the menus, with their content as HTML. The pages
 * form a tree: `within` names either a section or another page, so the fire plan stands in the
 * emergency plans, and those stand in the guides. The content is put together once on import, with
 * links to screens written through `to`. Readers look up the organisation first and then the page;
 * an organisation without pages has no entry, which the type makes them check.
 */
import { sections } from '../../../src/core/modules'
import { PELLMOOR } from '../organisation'
import { levels } from './levels'

/** A section that holds nothing but pages of the organisation. */
export const GUIDES = 41

/** A page that an organisation wrote itself. Its number is also that of its entry in the menus. */
export interface SectionPage {
  /**
   * The title in plain words; unlike `text`, it contains no markup in the pages below.
   */
  name: string
  /**
   * One line about the page, like the hints that modules have in the menus.
   */
  hint: string
  /**
   * Name of a symbol, from the same kind of names as the icons of incident categories.
   */
  icon: string
  /** The section that it stands in, or the page. */
  within: number
  /** The access levels that may read it, where not all may. */
  levels?: number[]
  /** Its content, formatted. */
  text: string
}

/**
 * Used both as the key of the page and as `within` of the three plans below it, so they stay
 * attached if the number changes. It has to be defined before `pellmoor`, which reads it while the
 * module loads.
 */
const EMERGENCIES = 501

/** The way to a screen of the application, as people who write pages copy it. */
const to = (screen: string, text: string) => `<a href="#${screen}">${text}</a>`

/**
 * Keys that are whole numbers are listed in ascending order, not as written: going through this
 * object gives 501, 502, 503 and so on, with 'Local contacts' ahead of the fire plan. Page numbers
 * must also stay clear of section numbers, because `within` can hold either. A page without
 * `levels` is for all; only 507 is limited, to levels 1, 2 and 3. In the texts,
 * `to('/dashboard/6', 'Dashboards')` becomes a link to #/dashboard/6, and the line breaks and
 * indents are part of the string, which HTML shows as single spaces.
 */
const pellmoor: Record<number, SectionPage> = {
  [EMERGENCIES]: {
    name: 'Emergency plans',
    hint: 'What to do, step by step.',
    icon: 'health_and_safety',
    within: GUIDES,
    text: `<p><b>If a life is in danger, call 999 first.</b> Then call for help in this application: the control room
      sees where you are.</p>
      <p>Each plan fits on one screen. Read them before you need them, and go through one at every briefing.</p>`,
  },
  504: {
    name: 'Fire and evacuation',
    hint: 'The alarm sounds, or you see smoke.',
    icon: 'campaign',
    within: EMERGENCIES,
    text: `<h2>At once</h2>
      <ol><li>Break the nearest call point if the alarm isn’t sounding yet.</li>
      <li>Tell the control room on channel 1 where it is and what you see.</li>
      <li>Send people to the nearest exit. Nobody uses lifts or escalators.</li></ol>
      <h2>Meeting points</h2>
      <table><tr><th>You leave by</th><th>Go to</th></tr><tr><td>Main entrance</td><td>Fountain</td></tr>
      <tr><td>Car park, levels 1 to 3</td><td>Bus stops</td></tr><tr><td>Service yard</td><td>Gate 4</td></tr></table>
      <h2>Afterwards</h2>
      <p>${to('/createIncident', 'Write the report')} while you remember the times. Nobody goes back in before the fire
      service says so.</p>`,
  },
  505: {
    name: 'Lost child',
    hint: 'A child is missing, or somebody brings one to you.',
    icon: 'person_search',
    within: EMERGENCIES,
    text: `<h2>A child is missing</h2>
      <ol><li>Stay with the parents. Ask for the name, the age, the clothes and where they last saw the child.</li>
      <li>Pass that on to all channels. The exits are watched from then on.</li>
      <li>Not found within ten minutes: the control room calls the police.</li></ol>
      <h2>You have found one</h2>
      <p>Stay where you are, in sight of others, and never alone with the child. Tell the control room.</p>`,
  },
  506: {
    name: 'Suspicious item',
    hint: 'A bag or parcel that belongs to nobody.',
    icon: 'inventory_2',
    within: EMERGENCIES,
    text: `<p>Is it <b>hidden</b>, <b>obviously</b> suspicious, or not <b>typical</b> of what people leave here?</p>
      <ul><li>Don’t touch it, and don’t use a radio or phone within 15 metres.</li>
      <li>Clear the place and keep it clear.</li><li>Only then tell the control room, which calls the police.</li></ul>
      <p>Anything else is lost property: hand it in and ${to('/createIncident', 'write a report')}.</p>`,
  },
  502: {
    name: 'Local contacts',
    hint: 'Who helps when something is broken, stuck or lost.',
    icon: 'recent_actors',
    within: GUIDES,
    text: `<table><tr><th>For</th><th>Call</th><th>When</th></tr>
      <tr><td>Lifts and escalators</td><td><a href="tel:02079460111">020 7946 0111</a></td><td>Day and night</td></tr>
      <tr><td>Shutters and doors</td><td><a href="tel:02079460122">020 7946 0122</a></td><td>7:00 to 22:00</td></tr>
      <tr><td>Cleaning</td><td><a href="tel:02079460133">020 7946 0133</a></td><td>6:00 to 23:00</td></tr></table>
      <p>Keys? The ${to('/keyholders', 'keyholders')} of each venue are listed by whom to call first.</p>`,
  },
  507: {
    name: 'Cash collections',
    hint: 'Times and routes. For control rooms and managers.',
    icon: 'key',
    within: GUIDES,
    levels: [levels.administrator.id, levels.manager.id, levels.controlRoom.id],
    text: `<p>Never speak about these on the radio, and never write them into a report.</p>
      <ul><li>Two of you stand at the service corridor ten minutes before the van comes.</li>
      <li>Ask for the crew’s cards. The control room has their photos.</li>
      <li>The corridor stays closed until the van has left.</li></ul>`,
  },
  503: {
    name: 'Monthly figures',
    hint: 'What the figures say, and what we do about it.',
    icon: 'bar_chart',
    within: sections.reporting,
    text: `<p>The figures of every month are discussed on its first Tuesday.</p>
      <ul><li>${to('/dashboard/6', 'Dashboards')} show the numbers of your venues as they are now.</li>
      <li>${to('/incidentView', 'The list of incidents')} has what is behind them.</li></ul>
      <p>Missing something? Tell the head of security by in-mail.</p>`,
  },
}

/** By organisation and number. */
export const sectionPages: Record<number, Record<number, SectionPage> | undefined> = { [PELLMOOR]: pellmoor }
