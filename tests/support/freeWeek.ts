import type { LocalService } from './localService'

/** The manager's calendar has nothing of the past that a press could hit, whatever the time is. */
export function freeWeek({ store }: LocalService): void {
  store.run('DELETE FROM working_hours WHERE user_id = 1')
  store.run('UPDATE message_copies SET deleted = 1 WHERE user_id = 1')
  store.run('UPDATE incidents SET reporter_id = 2 WHERE reporter_id = 1')
}
