import { orderApprovalSteps } from '@/components/scheduleList/route'

const node = { NodeID: '', AccountID: '', OrgName: '', WorkDay: 0, Desciption: '' }

/** The approval of a document by four people: sent, approved once, and waiting for the third. */
export const steps = orderApprovalSteps(
  [
    { ...node, AccountName: '高建军', OrgName: '砺石建设工程有限公司', LogTime: '2026/05/06 08:30:00', Status: 5 },
    {
      ...node,
      AccountName: '艾尼瓦尔·买买提·阿卜杜热合曼江',
      OrgName: '衡屿工程监理有限公司',
      LogTime: '2026/05/09 17:02:11',
      WorkDay: 3,
      Desciption: '现场情况属实，工程量以双方签字的收方单为准，同意',
      Status: 2,
    },
    { ...node, AccountName: '周敏', LogTime: '0001/01/01 00:00:00', Status: 1 },
    { ...node, AccountName: '沈佳宁', OrgName: '华东区域', LogTime: '0001/01/01 00:00:00', Status: 0 },
  ],
  [{ CreaterName: '成本系统', CreateTime: '2026/05/10 09:00:00', Content: '进入复核', LogType: 2 }],
)
