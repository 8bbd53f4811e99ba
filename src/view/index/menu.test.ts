import { expect, it } from 'vitest'
import { shell } from '@shell'
import type { UserRecord } from '@/app/permissions'
import { createMenuForUser, quickAddEntriesOf } from './menu'

const userWith = (...codes: string[]) =>
  ({
    ID: 'user',
    OrgModel: { TopOrgID: 'group' },
    AuthList: codes.map((AuthorityCode) => ({ AuthorityCode })),
  }) as unknown as UserRecord

const names = (...codes: string[]) => {
  const menu = createMenuForUser(userWith(...codes))
  return {
    groups: menu.map(({ title, entries }) => [title, ...entries.map(({ name }) => name)]),
    quick: quickAddEntriesOf(menu).map(({ name }) => name),
  }
}

it('the menu shows the entries that the user has a right to, in their fixed order', () => {
  expect(names('800104', '800102', '800401', '8001')).toEqual({
    groups: [
      ['质量安全', '日常检查', '工序验收'],
      ['防疫管理', '日常检测'],
    ],
    quick: ['日常检查', '工序验收', 'APP相机'],
  })
  expect(names('8001').groups).toEqual([])
})

it('entries from the settings are added if their page exists and the user has the right to them', () => {
  shell.settings.menu = [
    { group: '质量安全', route: 'draftList', right: '800102', query: { orgId: { user: 'TopOrgID' }, isGroup: true } },
    { group: '现场', route: 'photos', right: '800102', name: '照片', icon: 'icon-xiangji1' },
    { group: '现场', route: 'setting', right: '800999' },
    { group: '以后', route: 'noSuchPage', right: '800102' },
  ]
  const [quality, site, ...others] = createMenuForUser(userWith('800102'))
  delete shell.settings.menu
  expect(quality!.entries).toMatchObject([
    { link: 'fieldInspection' },
    { name: '草稿', link: 'draftList', query: { orgId: 'group', isGroup: true } },
  ])
  expect(site).toMatchObject({ title: '现场', entries: [{ name: '照片', icon: 'icon-xiangji1' }] })
  expect(others).toEqual([])
})
