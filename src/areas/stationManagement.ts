import type { Area, UnsentWorkTable } from '@/services/areas'

const record: UnsentWorkTable<{ saveLocalTime: string; missionStatus?: number }> = {
  // A record that waits to be sent opens in a page without a form: it can't be changed any more.
  page: ({ saveLocalTime, missionStatus }) => ({
    route: missionStatus ? 'stationdetail' : 'stationAdd',
    query: { saveLocalTime, path: 'stationManagementIndex' },
  }),
}

export default { unsentTables: { t_local_station: record } } satisfies Area
