/*
 * Builds the notes of an incident and, for one method of contact, offers ready texts that name the
 * floors of a tower. Options that the caller gives are spread last, so texts among them replace
 * these.
 */
import { same } from '@/core/compare'
import { remoteFlag } from '@/core/features'
import type { Id } from '@/core/ids'
import { subjectOf, type CommsMethod } from '@/shared/records/notes/note'
import { RecordNotes, type NoteOptions } from '@/shared/records/notes/recordNotes'

/**
 * Notes of any other method get no ready texts, and neither do these while the remote flag is off.
 */
const FLOOR_CHECKED = 217

/**
 * Only semicolons part the entries, so "G, 1 & 1M" stays whole and becomes "Levels G, 1 & 1M".
 * Trimming removes the line breaks. A semicolon after the last entry would add one without floors.
 */
const floors = `
  B3 & B2; B2 & B1; B1 & G; G, 1 & 1M; 1, 1M & 2; 2 & 3; 3 & 4; 4 & 5; 5 & 6; 6, 7 & 7M; 7, 7M & 8;
  8 & 9; 9 & 10; 10 & 11; 11 & 12; 12 & 13; 13 & 14; 14 & 15; 15 & 16; 16 & 17; 17 & 18; 18 & 19;
  19 & 20; 20 & 21; 21 & 22; 22 & 23; 23 & 24; 24, 25 & 25M; 25, 25M & 26; 26 & 27; 27 & 28; 28 & 29;
  29 & 30; 30 & 31; 31 & 32; 32 & 33; 33 & 34; 34 & 35; 35 & 36; 36 & 37; 37 & 38; 38 & 39; 39 & 40;
  40, 41 & 41M; 41, 41M & 42; 42 & 43; 43 & 44; 44 & 45; 45 & 46; 46 & 47; 47 & 48; 48 & 49; 49 & 50;
  50 & 51; 51 & 52; 52 & 53; 53 & 54; 54 & 55; 55 & 56; 56 & 57; 57, 58 & 58M; 58, 58M & 59; 59 & 60;
  60 & 61 & 61M
`
  .split(';')
  .map((levels) => `Levels ${levels.trim()}`)

/** Whoever walks a tower floor by floor chooses the text of the note. */
const texts = ({ id_comms }: CommsMethod) =>
  same(id_comms, FLOOR_CHECKED) && remoteFlag('display-custom-comm-dropdown-on-incident-detail-page')
    ? floors
    : undefined

/** The notes of an incident, as they are written on its page. */
export const notesOf = (incident: Id, options?: NoteOptions) =>
  new RecordNotes(subjectOf('incidentReport', incident), { texts, ...options })
