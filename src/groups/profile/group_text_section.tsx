import { TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { Tappable } from '@/ui_kit/basics/tappable';
import { showTextDetail } from '@/ui_kit/overlays/text_detail';
import type { Icon } from '@/ui_kit/theme/icon';

interface GroupTextSectionProps {
  icon: Icon;
  title: string;
  text: string;
  /** Shown if there is no text. */
  placeholder: string;
  /** Truncates a long text. A tap shows all of it. */
  className: string;
  /** Undefined if the user may not edit it. */
  onEdit?: () => void;
}

/** The notice or the introduction of a group. */
export function GroupTextSection({
  icon: Drawing,
  title,
  text,
  placeholder,
  className,
  onEdit,
}: GroupTextSectionProps) {
  const open = () => showTextDetail({ title, subtitle: '所有成员可见', text });
  return (
    <section className="relative px-15 transition-colors has-[>:first-child:active]:bg-accent-tint">
      <Tappable
        onTap={text ? open : onEdit}
        press="none"
        className="block w-full py-14 text-start after:absolute after:inset-0"
      >
        <span className="flex items-center gap-11 pe-44 text-14 font-bold">
          <Drawing className="size-19 shrink-0 text-accent" />
          {title}
        </span>
        <span
          className={`mt-6 ps-30 text-13 wrap-anywhere ${className} ${text ? 'whitespace-pre-line' : 'text-tertiary'}`}
        >
          {text || placeholder}
        </span>
      </Tappable>
      {onEdit && (
        <span className="absolute end-7 top-10">
          <TextLinkButton label="编辑" onTap={onEdit} className="tap px-8 py-4 text-13 text-accent" />
        </span>
      )}
    </section>
  );
}
