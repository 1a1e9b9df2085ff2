import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { PageHeader } from '../basics/page_header';
import { DraftNotice } from '../inputs/draft_notice';
import { useTextEntry } from '../inputs/text_entry';
import { type PageView, page, pushWhenReady, useBack } from '../navigation';
import { useScreen } from '../screen_model';
import { type TextEdit, TextEditScreen } from './text_edit_screen';

const TextEditField = observer(({ screen }: { screen: TextEditScreen }) => {
  const entry = useTextEntry<HTMLTextAreaElement>({ value: screen.text, onChange: screen.type });
  const field = useRef<HTMLTextAreaElement>(null);
  const { initialText, hint } = screen.edit;
  useEffect(() => {
    if (!initialText) field.current?.focus({ preventScroll: true });
  }, [initialText]);
  return (
    <textarea
      {...entry}
      ref={field}
      readOnly={screen.isSaving}
      placeholder={hint}
      aria-label={screen.edit.title}
      className="mx-14 mt-10 mb-8 min-h-0 flex-1 resize-none overscroll-contain rounded-16 border bg-surface p-14 text-[0.90625rem] leading-[1.6] caret-accent outline-none placeholder:text-tertiary"
    />
  );
});

const TextEditPage: PageView<TextEdit, boolean> = observer(({ close, ...edit }) => {
  const screen = useScreen((scope) => new TextEditScreen(scope, edit, close));
  useBack(screen.isChanged || screen.isSaving ? screen.leave : undefined);
  const { isSaving, isTooLong } = screen;
  return (
    <div className="flex h-full flex-col pb-safe">
      <PageHeader
        title={edit.title}
        onBack={screen.leave}
        actionLabel={isSaving ? '保存中' : (edit.saveLabel ?? '保存')}
        onAction={screen.save}
      />
      <DraftNotice draft={screen.draft} className="mx-14 mt-10" />
      <TextEditField screen={screen} />
      <p
        className={`px-18 pb-10 text-right text-12 tabular-nums ${isTooLong ? 'font-bold text-danger' : 'font-medium text-tertiary'}`}
      >
        {screen.length} / {edit.maxLength}
      </p>
    </div>
  );
});

const textEditPage = page(() => TextEditPage);

/** Opens a page to edit a single text, once `prepare` has loaded it. Returns whether it was saved. */
export async function openTextEditPage(prepare: () => Promise<TextEdit | undefined>): Promise<boolean> {
  return (await pushWhenReady(textEditPage, prepare)) === true;
}
