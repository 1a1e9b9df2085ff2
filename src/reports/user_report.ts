import { readTexts } from '@/core/values/list_readers';
import { type JsonObject, textsIn } from '@/core/values/readers';
import { RecordChanges } from '@/core/values/record_changes';
import { readServerTime } from '@/core/values/times';
import { formatBanDuration } from './penalties/violation_texts';

/** A report that the user has sent, with its result. */
export interface UserReport {
  id: string;
  targetUsername: string;
  targetNickname: string;
  reasonName: string;
  content: string;
  evidenceUrls: readonly string[];
  status: string;
  resultAction: string;
  publicReply: string;
  banDurationCode: string;
  handleTime: Date | undefined;
  createTime: Date | undefined;
}

/** Sent after a report was loaded again. The list listens. */
export const reportChanges = new RecordChanges<UserReport>();

export const readUserReport = (json: JsonObject): UserReport => ({
  ...textsIn(json, 'id', 'targetUsername', 'targetNickname', 'reasonName', 'content', 'status'),
  ...textsIn(json, 'resultAction', 'publicReply', 'banDurationCode'),
  evidenceUrls: readTexts(json.evidenceUrls),
  handleTime: readServerTime(json.handleTime),
  createTime: readServerTime(json.createTime),
});

interface StatusWords {
  /** The label in the list, with its colour. */
  short: string;
  tone: string;
  /** The title of the report's page. */
  title: string;
  titleTone: string;
}

const GREEN = '#22c55e';
const AMBER = '#f59e0b';
const GREY = '#94a3b8';
const BLUE = '#38bdf8';

const WORDS: Record<string, StatusWords> = {
  APPROVED: { short: '已核实', tone: GREEN, title: '举报已核实', titleTone: GREEN },
  REJECTED: { short: '未核实', tone: AMBER, title: '举报未核实', titleTone: AMBER },
  CLOSED: { short: '已关闭', tone: GREY, title: '举报未核实', titleTone: AMBER },
  PENDING: { short: '待审核', tone: BLUE, title: '平台审核中', titleTone: BLUE },
};

export const reportStatusWords = ({ status }: UserReport): StatusWords =>
  WORDS[status] ?? { short: '待审核', tone: BLUE, title: '举报未核实', titleTone: AMBER };

export function reportResultText({ resultAction, banDurationCode }: UserReport): string {
  if (resultAction === 'WARN') return '处理结果：平台警告';
  return resultAction === 'BAN' ? `处理结果：封禁${formatBanDuration(banDurationCode)}` : '处理结果：已记录';
}
