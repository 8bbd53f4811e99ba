import { action } from '../../../action'
import type { Role } from '../../../company/records'
import { scoredBusinessTypes, listScoreRules } from '../../../work/scores'

const roles: [Role, string][] = [
  ['siteEngineer', '甲方工程师'],
  ['regionManager', '区域管理人员'],
  ['groupManager', '集团管理人员'],
  ['supervisor', '监理工程师'],
  ['contractor', '总包管理人员'],
  ['subcontractor', '分包班组'],
  ['recordClerk', '资料员'],
]

export const GetBusinessTypeList = action(() => scoredBusinessTypes)

export const GetRoleBusinessTypeRule = action(() =>
  roles.map(([RoleID, RoleName]) => ({ RoleID, RoleName, BusinessTypeList: listScoreRules(RoleID) })),
)
