import { openOneToOneChat } from '@/chat_service/open_chat';
import { markPlace } from '@/ui_kit/navigation';
import { fetchHrApplicantChatTarget } from '../hr_api';

/** Opens the chat with whoever made an application, unless the user went elsewhere meanwhile. */
export async function openApplicantConversation(applicationId: string): Promise<void> {
  const isStillHere = markPlace();
  const { imUserId, nickname, publicUserId, avatar } = await fetchHrApplicantChatTarget(applicationId);
  if (isStillHere()) void openOneToOneChat(imUserId, { name: nickname || publicUserId, avatar });
}
