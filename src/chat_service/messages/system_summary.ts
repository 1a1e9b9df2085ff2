import {
  type ChatElem,
  elemTypes,
  type GroupReportElem,
  type GroupTipMember,
  type GroupTipsElem,
} from '@/platform/chat_sdk/records';
import { memberName, UNNAMED_MEMBER } from './display_name';

/** The text for system messages and unsupported contents. */
export function systemSummary({ elemType, elem }: ChatElem): string {
  switch (elemType) {
    case elemTypes.location:
      return `[位置] ${elem.desc.split('\n')[0]!.trim()}`.trim();
    case elemTypes.face:
      return '[表情]';
    case elemTypes.merged:
      return elem.title.trim() || '聊天记录';
    case elemTypes.groupTips:
      return groupTipText(elem);
    case elemTypes.groupReport:
      return groupReportText(elem);
    default:
      return '暂不支持的消息';
  }
}

const pictureChange = 4;

function groupTipText({ type, operator, members, changes }: GroupTipsElem): string {
  const who = memberName(operator);
  const whom = memberNames(members);
  if (changes.some((change) => change.type === pictureChange)) return `${who} 修改了群头像`;
  const texts: Record<number, string> = {
    1: `${whom} 加入了群聊`,
    2: `${who} 邀请 ${whom} 加入群聊`,
    3: `${who} 退出了群聊`,
    4: `${who} 将 ${whom} 移出群聊`,
    5: `${whom} 已成为管理员`,
    6: `${whom} 已被取消管理员`,
    7: `${who} 修改了群资料`,
    8: '群成员资料已更新',
    9: '群话题已更新',
    10: `${who} 置顶了一条消息`,
    11: `${who} 取消置顶了一条消息`,
  };
  return texts[type] ?? '群聊信息已更新';
}

function memberNames(members: GroupTipMember[]): string {
  const named = members.slice(0, 3).map(memberName).join('、') || UNNAMED_MEMBER;
  return members.length > 3 ? `${named} 等${members.length}人` : named;
}

function groupReportText({ type, operatorId, operatorName, message, shutUpTime }: GroupReportElem): string {
  const who = operatorName.trim() || operatorId.trim() || '管理员';
  const withReason = (text: string) => (message.trim() ? `${text}：${message.trim()}` : text);
  const texts: Record<number, string> = {
    1: '收到新的入群申请',
    2: '入群申请已通过',
    3: withReason('入群申请已被拒绝'),
    4: withReason('你已被移出群聊'),
    5: '群聊已解散',
    6: '群聊已创建',
    7: `${who} 邀请你加入群聊`,
    8: '你已退出群聊',
    9: '你已成为群管理员',
    10: '你已被取消群管理员',
    11: '群聊已被回收',
    12: '收到新的入群邀请',
    13: '入群邀请已被接受',
    14: withReason('入群邀请已被拒绝'),
    17: shutUpTime ? '你已被群管理员禁言' : '群禁言已解除',
    22: '你已被禁止加入群聊',
    23: '你已被解除入群限制',
  };
  return texts[type] ?? '群系统通知';
}
