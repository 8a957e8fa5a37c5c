import { configuration } from '@/core/configuration'

/** What the organisation says of vehicles and equipment, by name. */
export function vehicleStatuses(): string[] {
  const lists = configuration.get<{ vehicle_status?: { name: string }[] }>('DropdownLists')
  return (lists?.vehicle_status ?? []).map(({ name }) => name).filter((name) => name !== 'Please Select...')
}
