import type { Role } from './records'

const owner: Role[] = ['groupManager', 'regionManager', 'siteEngineer']
const managers: Role[] = ['groupManager', 'regionManager']
const builders: Role[] = ['contractor', 'subcontractor']
const site: Role[] = [...owner, 'supervisor', ...builders]

/** Each authority code, what it allows, and the roles that have it. */
const holders: [code: string, allows: string, roles: Role[]][] = [
  ['8001', 'sign in', site],
  ['800101', 'home tab', [...owner, 'supervisor', 'contractor']],
  ['800102', 'daily inspection', site],
  ['800103', 'measured quantities', site],
  ['800104', 'process acceptance', site],
  ['800105', 'material acceptance', [...owner, 'supervisor', 'contractor']],
  ['800106', 'progress plans', [...owner, 'supervisor', 'contractor']],
  ['800107', 'image progress', [...owner, 'supervisor', 'contractor']],
  ['800108', 'special inspection', [...owner, 'supervisor', 'contractor']],
  ['800109', 'report tab', owner],
  ['800110', 'report tab of the contractor', ['contractor']],
  ['800111', 'sealed samples', [...owner, 'supervisor', 'contractor']],
  ['800114', 'pile acceptance', [...owner, 'supervisor', 'contractor']],
  ['800118', 'piling declarations', [...owner, 'supervisor', 'contractor']],
  ['800119', 'design inspection', [...owner, 'contractor']],
  ['800120', 'void a design problem', managers],
  ['800121', 'release a design problem', owner],
  ['800122', 'video monitoring', [...owner, 'supervisor']],
  ['800127', 'ranking of the regions', managers],
  ['800132', 'one file for each household', owner],
  ['800134', 'attendance', [...owner, 'contractor']],
  ['800136', 'document library', site],
  ['800137', 'project team', site],
  ['800139', 'workload', [...owner, 'supervisor']],
  ['800148', 'information collection', site],
  ['800150', 'memorabilia of a project', managers],
  ['130202', 'void a process acceptance', [...owner, 'supervisor', 'contractor']],
  ['300402', 'shares of design problems', ['groupManager']],
  ['800301', 'my courses', site],
  ['800302', 'my exams', site],
  ['800401', 'daily health checks', [...owner, 'contractor']],
  ['800402', 'prevention materials', [...owner, 'contractor']],
  ['800403', 'disinfection', [...owner, 'contractor']],
  ['800701', 'report: large equipment', owner],
  ['800702', 'report: measured quantities', owner],
  ['800705', 'report: check problems', owner],
  ['800706', 'report: process acceptance', owner],
  ['800707', 'report: material acceptance', owner],
  ['800708', 'report: foundation pits', owner],
  ['800709', 'report: progress', owner],
  ['800710', 'report: piling', owner],
]

export function listRightsOfRole(role: Role): string[] {
  return holders.filter(([, , roles]) => roles.includes(role)).map(([code]) => code)
}
