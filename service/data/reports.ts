/**
 * Tables around an incident: its files, its calendar events, events linked before it arrived, and
 * who has it open. Rows that refer to an incident go when it is deleted. `report_events` cannot
 * refer to one, since the report has no id here yet, so it is keyed by user and the device's own
 * id. The keys rule out doubles: a file sent twice under one temporary id is refused or ignored,
 * depending on the insert, and one person may hold the same incident open on several pages, with
 * one row for each.
 */
export const schema = `
  -- Files that devices sent for their reports; the content lies in the folder of files.
  CREATE TABLE IF NOT EXISTS incident_files (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    incident_id INTEGER NOT NULL REFERENCES incidents (id) ON DELETE CASCADE,
    -- The device's own id of the file, by which the report lists it and a repeated one is known.
    temporary_id TEXT NOT NULL,
    -- What it shows: 1 the report itself, 2 an answer, 3 an offender, 4 a victim, 5 a witness, 6 a vehicle.
    module INTEGER NOT NULL,
    question_id INTEGER,
    category_id INTEGER,
    name TEXT NOT NULL,
    media_type TEXT NOT NULL,
    -- Name of the content, which nobody can guess: whoever has an address with it may see the file.
    content TEXT NOT NULL,
    UNIQUE (incident_id, temporary_id)
  );
  -- Events of the calendar to which an incident belongs.
  CREATE TABLE IF NOT EXISTS incident_events (
    incident_id INTEGER NOT NULL REFERENCES incidents (id) ON DELETE CASCADE,
    event_id INTEGER NOT NULL,
    PRIMARY KEY (incident_id, event_id)
  ) WITHOUT ROWID;
  -- Events that somebody linked to a report, or took off it, before it has arrived; by the device's own id of the report.
  CREATE TABLE IF NOT EXISTS report_events (
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    temporary_id TEXT NOT NULL,
    event_id INTEGER NOT NULL,
    linked INTEGER NOT NULL,
    PRIMARY KEY (user_id, temporary_id, event_id)
  ) WITHOUT ROWID;
  -- Who has an incident open for editing, on which of their pages, and when that last said so, in milliseconds.
  CREATE TABLE IF NOT EXISTS open_incidents (
    incident_id INTEGER NOT NULL REFERENCES incidents (id) ON DELETE CASCADE,
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    page TEXT NOT NULL,
    last INTEGER NOT NULL,
    PRIMARY KEY (incident_id, user_id, page)
  ) WITHOUT ROWID;
`
