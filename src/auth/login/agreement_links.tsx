import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';

const DocumentLink = ({ documentKey, title }: { documentKey: string; title: string }) => (
  <button
    type="button"
    className="inline text-accent transition-opacity active:opacity-50"
    onClick={() => push(pages.legalDocument, { documentKey, title })}
  >
    《{title}》
  </button>
);

/** What everybody agrees to who signs in. Each name opens its document. */
export const AgreementLinks = () => (
  <>
    <DocumentLink documentKey="user_agreement" title="用户协议" />和
    <DocumentLink documentKey="privacy_policy" title="隐私政策" />
  </>
);
