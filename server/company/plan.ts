import type { ConstructionPlan } from './construction'
import { OrgType, type Role } from './records'

/** A sample group with its regions, projects and firms. Its people and rooms are generated from this. */
export interface GroupPlan {
  name: string
  regions: { name: string; projects: ProjectPlan[] }[]
  firms: { name: string; type: OrgType; projects: string[] }[]
}

export interface ProjectPlan extends ConstructionPlan {
  name: string
  saleName: string
  stage: string
  /** Name of the larger project that this one is a part of. */
  parent?: string
}

export const groupPlans: GroupPlan[] = [
  {
    name: '澜屿集团',
    regions: [
      {
        name: '华东区域',
        projects: [
          {
            name: '滨江澜庭',
            saleName: '澜庭壹号',
            stage: '2',
            sections: 2,
            buildings: 6,
            floors: 16,
            units: 2,
            rooms: 2,
          },
          { name: '云栖华府', saleName: '', stage: '2', sections: 1, buildings: 4, floors: 11, units: 1, rooms: 4 },
          {
            name: '湖畔中心',
            saleName: '湖畔国际',
            stage: '3',
            sections: 1,
            buildings: 2,
            floors: 24,
            units: 1,
            rooms: 6,
          },
        ],
      },
      {
        name: '西南区域',
        projects: [
          {
            name: '锦城里',
            parent: '锦江新城',
            saleName: '',
            stage: '2',
            sections: 2,
            buildings: 5,
            floors: 9,
            units: 3,
            rooms: 2,
          },
          {
            name: '山语江湾',
            parent: '锦江新城',
            saleName: '江湾一品',
            stage: '2',
            sections: 1,
            buildings: 3,
            floors: 6,
            units: 1,
            rooms: 2,
          },
        ],
      },
    ],
    firms: [
      { name: '砺石建设工程有限公司', type: OrgType.mainContractor, projects: ['滨江澜庭', '云栖华府', '湖畔中心'] },
      { name: '桐川建工有限公司', type: OrgType.mainContractor, projects: ['锦城里', '山语江湾'] },
      { name: '澄湾机电安装有限公司', type: OrgType.subcontractor, projects: ['滨江澜庭', '湖畔中心', '锦城里'] },
      { name: '朗垣建筑装饰有限公司', type: OrgType.subcontractor, projects: ['滨江澜庭', '云栖华府', '山语江湾'] },
      { name: '衡屿工程监理有限公司', type: OrgType.supervisor, projects: ['滨江澜庭', '云栖华府', '湖畔中心'] },
      { name: '望樾建设监理有限公司', type: OrgType.supervisor, projects: ['锦城里', '山语江湾'] },
    ],
  },
  {
    name: '禾垣置业',
    regions: [
      {
        name: '华北区域',
        projects: [
          { name: '北辰雅苑', saleName: '', stage: '2', sections: 1, buildings: 3, floors: 11, units: 2, rooms: 2 },
        ],
      },
    ],
    firms: [
      { name: '砺石建设工程有限公司', type: OrgType.mainContractor, projects: ['北辰雅苑'] },
      { name: '衡屿工程监理有限公司', type: OrgType.supervisor, projects: ['北辰雅苑'] },
    ],
  },
]

/** The password of every sample account. */
export const samplePassword = 'site2026'

interface SampleAccount {
  name: string
  letter: string
  mobile: string
  /** Describes the account to developers; no code reads it. */
  role: string
  places: { group: string; organisation: string; role: Role; post: string }[]
}

export const sampleAccounts: SampleAccount[] = [
  {
    name: '周敏',
    letter: 'Z',
    mobile: '13800000001',
    role: 'site engineer of the owner',
    places: [{ group: '澜屿集团', organisation: '滨江澜庭项目部', role: 'siteEngineer', post: '土建工程师' }],
  },
  {
    name: '陈立群',
    letter: 'C',
    mobile: '13800000002',
    role: 'supervisor',
    places: [{ group: '澜屿集团', organisation: '衡屿工程监理有限公司', role: 'supervisor', post: '总监代表' }],
  },
  {
    name: '高建军',
    letter: 'G',
    mobile: '13800000003',
    role: 'main contractor',
    places: [{ group: '澜屿集团', organisation: '砺石建设工程有限公司', role: 'contractor', post: '项目经理' }],
  },
  {
    name: '田小满',
    letter: 'T',
    mobile: '13800000004',
    role: 'foreman of a subcontractor (no home and report tab)',
    places: [{ group: '澜屿集团', organisation: '澄湾机电安装有限公司', role: 'subcontractor', post: '班组长' }],
  },
  {
    name: '沈佳宁',
    letter: 'S',
    mobile: '13800000005',
    role: 'manager of a region',
    places: [{ group: '澜屿集团', organisation: '华东区域', role: 'regionManager', post: '区域工程总监' }],
  },
  {
    name: '林远',
    letter: 'L',
    mobile: '13800000006',
    role: 'manager of the group',
    places: [{ group: '澜屿集团', organisation: '澜屿集团', role: 'groupManager', post: '工程管理中心总经理' }],
  },
  {
    name: '何静',
    letter: 'H',
    mobile: '13800000007',
    role: 'record clerk without the right to sign in',
    places: [{ group: '澜屿集团', organisation: '滨江澜庭项目部', role: 'recordClerk', post: '资料员' }],
  },
  {
    name: '许文博',
    letter: 'X',
    mobile: '13800000008',
    role: 'supervisor who works for two organisations',
    places: [
      { group: '澜屿集团', organisation: '衡屿工程监理有限公司', role: 'supervisor', post: '专业监理工程师' },
      { group: '禾垣置业', organisation: '衡屿工程监理有限公司', role: 'supervisor', post: '总监理工程师' },
    ],
  },
]
