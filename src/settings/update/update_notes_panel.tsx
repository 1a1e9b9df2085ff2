import { observer } from 'mobx-react-lite';
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { visibleCharacters } from '@/ui_kit/inputs/text_entry';
import { useScreen } from '@/ui_kit/screen_model';
import { prefersReducedMotion } from '@/ui_kit/theme/motion_preference';
import { changelogToText } from './changelog';

const TICK_MS = 24;

/** Shows the release notes with a typewriter effect. Grows with the text up to the height of the screen. */
export const UpdateNotesPanel = observer(({ html }: { html: string }) => {
  const characters = useMemo(() => visibleCharacters(changelogToText(html)), [html]);
  const [shown, setShown] = useState(prefersReducedMotion() ? characters.length : 0);
  const panel = useRef<HTMLDivElement>(null);
  const text = useRef<HTMLParagraphElement>(null);
  const isTyping = shown < characters.length;

  useScreen((scope) => {
    const step = Math.min(8, Math.max(1, Math.ceil(characters.length / 140)));
    const type = () =>
      setShown((count) => {
        const next = Math.min(count + step, characters.length);
        if (next === characters.length) stop();
        return next;
      });
    const stop = scope.timer(TICK_MS, type, { repeat: true });
    return {};
  });
  useLayoutEffect(() => {
    if (!panel.current || !text.current) return;
    panel.current.style.height = `${text.current.offsetHeight + 20}px`;
    if (shown) panel.current.scrollTop = panel.current.scrollHeight;
  }, [shown]);

  return (
    <div
      ref={panel}
      className="scroll-y max-h-[clamp(120px,calc(70dvh-126px-env(safe-area-inset-bottom,0px)),520px)] min-h-56 rounded-16 border p-10 transition-[height] duration-90 ease-[cubic-bezier(0.215,0.61,0.355,1)]"
    >
      <p
        ref={text}
        className="text-[0.90625rem] leading-[1.75] whitespace-pre-wrap text-primary wrap-anywhere"
      >
        {characters.length ? characters.slice(0, shown).join('') : '暂无更新内容'}
        {isTyping && <span aria-hidden>▍</span>}
      </p>
    </div>
  );
});
