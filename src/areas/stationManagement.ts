import type { Area, WorkTable } from '@/services/areas'

const record: WorkTable<{ saveLocalTime: string; missionStatus?: number }> = {
  // What waits for the server can be read, but not changed.
  page: ({ saveLocalTime, missionStatus }) => ({
    route: missionStatus ? 'stationdetail' : 'stationAdd',
    query: { saveLocalTime, path: 'stationManagementIndex' },
  }),
}

export default { work: { t_local_station: record } } satisfies Area
