import { observer } from 'mobx-react-lite';
import { forbiddenWords } from './forbidden_words';
import { ChatNoticePill } from './message_row/notice_pill';

interface ChatSafetyHintProps {
  isOwn: boolean;
  onReport?: () => void;
}

/** A warning below messages that lead users away from the platform. */
export const ChatSafetyHint = observer(({ isOwn, onReport }: ChatSafetyHintProps) => {
  if (isOwn) return <ChatNoticePill text="警告：请勿引导站外联系或交易，违规将被处罚" />;
  if (!onReport) return <ChatNoticePill text="请保持平台内沟通，谨防受骗" />;
  return <ChatNoticePill text={forbiddenWords.tip} action={{ label: '举报', onTap: onReport }} />;
});
