import { openOneToOneChat } from '@/chat_service/open_chat';
import { markPlace } from '@/ui_kit/navigation';
import { fetchHrApplicantChatTarget } from '../hr_api';

/** Opens the chat with the applicant, unless the user has gone elsewhere meanwhile. */
export async function openApplicantConversation(applicationId: string): Promise<void> {
  const isStillHere = markPlace();
  const { imUserId, nickname, publicUserId, avatar } = await fetchHrApplicantChatTarget(applicationId);
  if (isStillHere()) void openOneToOneChat(imUserId, { name: nickname || publicUserId, avatar });
}
