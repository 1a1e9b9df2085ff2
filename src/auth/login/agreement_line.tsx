import CheckIcon from '~icons/ic/round-check';
import { AgreementLinks } from './agreement_links';

interface AgreementLineProps {
  accepted: boolean;
  onChange: (accepted: boolean) => void;
  /** The carrier whose terms also apply. */
  carrier?: string;
}

/** A tap ticks the box, unless it hits a document's name. */
export const AgreementLine = ({ accepted, onChange, carrier }: AgreementLineProps) => (
  <label className="flex items-start gap-9 py-13 text-12 text-secondary">
    <input
      type="checkbox"
      checked={accepted}
      onChange={(event) => onChange(event.target.checked)}
      className="peer sr-only"
    />
    <span
      aria-hidden
      className="relative size-18 shrink-0 rounded-[5px] inset-ring outline-offset-2 outline-accent peer-focus-visible:outline-2"
    >
      <span
        className={`absolute inset-0 flex items-center justify-center rounded-[5px] bg-brand-gradient text-white transition-opacity duration-150 ${accepted ? '' : 'opacity-0'}`}
      >
        <CheckIcon className="size-14" />
      </span>
    </span>
    <span>
      我已阅读并同意 {carrier && `《${carrier}认证服务协议》、`}
      <AgreementLinks />
    </span>
  </label>
);
