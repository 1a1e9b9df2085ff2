/** The labels for staff differ from those for the people concerned. */
const wordsFrom =
  (words: Readonly<Record<string, string>>, unknown = '状态更新中', none = '未知状态') =>
  (code: string): string => {
    const known = code.trim().toUpperCase();
    return known ? (words[known] ?? unknown) : none;
  };

export const hrApplicationStatusLabel = wordsFrom({
  SUBMITTED: '已提交',
  WAITING_ASSIGNMENT: '待分配',
  ASSIGNED: '待开始',
  COMMUNICATING: '沟通中',
  CONTRACT_PENDING: '合同上传中',
  REVIEW_PENDING: '后台核验中',
  DEPOSIT_PENDING: '待缴保证金',
  APPROVED: '已通过',
  PARTIALLY_APPROVED: '部分通过',
  REJECTED: '已拒绝',
  CANCELLED: '已取消',
});

export const hrActionTypeLabel = wordsFrom(
  {
    SUBMIT: '提交申请',
    AUTO_ASSIGN: '自动分配',
    AUTO_RETRY_ASSIGN: '重新自动分配',
    MANUAL_ASSIGN: '人工分配',
    REASSIGN: '重新分配',
    HR_RELATION_TRANSFER: '负责人转交',
    HR_EMERGENCY_TRANSFER: '后台应急接管',
    START_COMMUNICATION: '开始沟通',
    CONTRACT_PENDING: '发起合同上传',
    SUBMIT_REVIEW: '进入后台核验',
    CONTRACT_SUBMIT: '双方合同已提交',
    CONTRACT_REJECTED: '合同核验未通过',
    CONTRACT_VERIFIED: '合同核验通过',
    APPROVE: '审核通过',
    REJECT: '审核拒绝',
    CANCEL: '取消申请',
  },
  '其他操作',
  '未知操作',
);

export const intentReviewStatusLabel = wordsFrom({
  PENDING: '待审核',
  APPROVED: '已通过',
  REJECTED: '已拒绝',
});

export const hrContractStatusLabel = wordsFrom({
  DRAFT: '草稿',
  REQUESTED: '待补齐双方副本',
  PENDING_REVIEW: '待审核',
  DEPOSIT_PENDING: '待缴保证金',
  APPROVED: '待生效',
  ACTIVE: '生效中',
  REJECTED: '已拒绝',
  TERMINATED: '已终止',
  EXPIRED: '已到期',
});

const shopStatuses: Readonly<Record<string, string>> = {
  PUBLISHED: '已发布',
  REVIEWING: '审核中',
  REJECTED: '已驳回',
  DRAFT: '待完善',
  OFFLINE: '已下线',
};

export const shopStatusLabel = (status: string) => shopStatuses[status] ?? (status || '未知');

const suspensions: Readonly<Record<string, string>> = {
  DEPOSIT_DEFICIENT: '保证金不足',
  QUALITY_VIOLATION: '质量考核',
  CONTRACT_EXPIRED: '合同到期',
  CONTRACT_TERMINATED: '合同终止',
  MEMBERSHIP: '权益到期',
  ADMIN: '平台处理',
  USER_REVOKED: '本人关闭',
};

/** The state of an authorization, with the reason for a suspension. */
export function authorizationStatusLabel(status: string, suspensionSource: string): string {
  if (status === 'ACTIVE') return '接单中';
  if (status === 'PENDING') return '待开通';
  if (status !== 'SUSPENDED') return status;
  const cause = suspensions[suspensionSource];
  return cause ? `暂停 · ${cause}` : '已暂停';
}

const contactable = [
  'COMMUNICATING',
  'CONTRACT_PENDING',
  'REVIEW_PENDING',
  'DEPOSIT_PENDING',
  'APPROVED',
  'PARTIALLY_APPROVED',
];

/** HR can write to applicants once the talk has started, and to providers at any time. */
export const isContactableStatus = (status: string) => contactable.includes(status.trim().toUpperCase());
