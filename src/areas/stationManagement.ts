import type { Area, WorkTable } from '@/services/areas'

const record: WorkTable<{ saveLocalTime: string; missionStatus?: number }> = {
  // A record that waits to be sent opens in a page without a form: it can't be changed any more.
  page: ({ saveLocalTime, missionStatus }) => ({
    route: missionStatus ? 'stationdetail' : 'stationAdd',
    query: { saveLocalTime, path: 'stationManagementIndex' },
  }),
}

export default { work: { t_local_station: record } } satisfies Area
