/** The accounts to try the demo with; `npm start` prints them. */
export const people = {
  all: { phone: '13800000001', name: '陈静', says: '员工，全部权限（三家门店）' },
  technician: { phone: '13800000002', name: '林小雨', says: '员工，技师权限' },
  none: { phone: '13800000003', name: '周明', says: '员工，没有权限' },
  owner: { phone: '13800000004', name: '吴老板', says: '老板，企业管理员（三家门店）' },
  both: { phone: '13800000005', name: '赵云', says: '员工兼老板，另有一家自己的新企业' },
  noTill: { phone: '13800000006', name: '孙悦', says: '员工，除结账外的全部权限（三家门店）' },
  singleStore: { phone: '13800000007', name: '沈岚', says: '老板，只有一家门店，权限较少' },
} as const
