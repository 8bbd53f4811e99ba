import { expect, it } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { DBUtils } from '@/db'
import { currentProject, storeCurrentProject, type Project } from '@/services/projects'
import { useCurrentProject } from './project'

it('the current project gets the new name and organisation that the server has given it', async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  storeCurrentProject({ ProID: 'p', ProName: '一期', OrgID: 'old' } as Project)
  const { nowProject, renewProject } = useCurrentProject()
  await renewProject()
  expect(nowProject.value?.ProName).toBe('一期')
  const moved = { ProID: 'p', ProName: '锦城里', OrgID: 'new' }
  await DBUtils.sql.create('t_projects', Object.keys(moved), moved)
  await renewProject()
  expect([nowProject.value, currentProject()]).toEqual([moved, moved])
})
