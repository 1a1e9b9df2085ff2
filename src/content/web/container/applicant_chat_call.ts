/*
 * Answers a web page's call to open a chat. The origin is checked first, then the arguments, and
 * only then is the server asked for the chat target. Refusals and lookup failures are returned as
 * a `Reply` with an error code instead of being thrown.
 */
import { openOneToOneChat } from '@/chat_service/open_chat';
import { isJsonObject, textOf } from '@/core/values/readers';
import { fetchHrApplicantChatTarget } from '@/staff/hr_desk/hr_api';
import { showErrorToast } from '@/ui_kit/overlays/toasts';

type Reply =
  | { opened: true }
  | {
      opened: false;
      error: 'forbidden_origin' | 'invalid_arguments' | 'page_closed' | 'authorization_failed';
    };

const refused = (error: Extract<Reply, { opened: false }>['error']): Reply => ({ opened: false, error });

/** Lets the staff's web workbenches open the chat with an applicant. */
export async function answerApplicantChatCall(
  args: unknown[],
  { isAtHome, isShown }: { isAtHome: boolean; isShown: () => boolean },
): Promise<Reply> {
  if (!isAtHome) return refused('forbidden_origin');
  const applicationId = readApplicationId(args);
  if (!applicationId) return refused('invalid_arguments');
  try {
    const { imUserId, nickname, avatar } = await fetchHrApplicantChatTarget(applicationId);
    // The page may have been closed during the lookup, and a chat must not open over whatever the
    // user sees now.
    if (!isShown()) return refused('page_closed');
    // Not awaited, so the reply says that opening has started, not that it has finished.
    void openOneToOneChat(imUserId, { name: nickname || '专属 HR', avatar });
    return { opened: true };
  } catch (error) {
    if (isShown()) showErrorToast(error);
    return refused('authorization_failed');
  }
}

/**
 * Accepts a single object with only this key. Rejects numbers beyond the safe integer range, because they
 * have lost digits.
 */
function readApplicationId([given, ...others]: unknown[]): string | undefined {
  if (others.length || !isJsonObject(given) || Object.keys(given).join() !== 'applicationId')
    return undefined;
  const { applicationId } = given;
  if (typeof applicationId === 'number' && !Number.isSafeInteger(applicationId)) return undefined;
  const text = textOf(applicationId);
  // One to 19 digits without a leading zero, so both "0" and "0123" are rejected.
  return /^[1-9]\d{0,18}$/.test(text) ? text : undefined;
}
