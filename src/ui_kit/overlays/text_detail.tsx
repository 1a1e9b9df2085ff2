import CopyIcon from '~icons/ic/round-content-copy';
import { buildEmojiSpans } from '../inputs/emoji_text';
import { type PageView, page, push } from '../navigation';
import { copyTextWithToast } from './copy_text';
import { SheetFrame, SheetIconButton } from './sheet_frame';

interface TextDetail {
  title: string;
  subtitle?: string;
  text: string;
}

const TextDetailSheet: PageView<TextDetail> = ({ title, subtitle, text }) => (
  <SheetFrame
    title={title}
    subtitle={subtitle}
    heightFactor={0.78}
    actions={<SheetIconButton icon={CopyIcon} label="复制" onTap={() => copyTextWithToast(text)} />}
    scrollable={false}
  >
    <p className="scroll-y min-h-0 text-14 leading-[1.72] whitespace-pre-wrap wrap-anywhere select-text">
      {buildEmojiSpans(text)}
    </p>
  </SheetFrame>
);

const textDetailSheet = page(() => TextDetailSheet, 'sheet');

/** Shows a long text in full, to select and copy. */
export const showTextDetail = (detail: TextDetail) => push(textDetailSheet, detail);
