import { pages } from '@/app/navigation/pages';
import { Tappable } from '@/ui_kit/basics/tappable';
import { push } from '@/ui_kit/navigation';

const DocumentLink = ({ documentKey, title }: { documentKey: string; title: string }) => (
  <Tappable className="inline text-accent" onTap={() => push(pages.legalDocument, { documentKey, title })}>
    《{title}》
  </Tappable>
);

/** The documents that users accept when signing in. Each name opens its document. */
export const AgreementLinks = () => (
  <>
    <DocumentLink documentKey="user_agreement" title="用户协议" />和
    <DocumentLink documentKey="privacy_policy" title="隐私政策" />
  </>
);
