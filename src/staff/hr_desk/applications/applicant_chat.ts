import { openOneToOneChat } from '@/chat_service/open_chat';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { fetchHrApplicantChatTarget } from '../hr_api';

export async function openApplicantConversation(scope: ScreenScope, applicationId: string): Promise<void> {
  const target = await scope.whileHere(fetchHrApplicantChatTarget(applicationId));
  const { imUserId, nickname, publicUserId, avatar } = target;
  void openOneToOneChat(imUserId, { name: nickname || publicUserId, avatar });
}
