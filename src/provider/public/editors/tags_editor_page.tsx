/*
 * Shows the form for the tags on a provider's home page: the current tags with remove buttons, and
 * a field for a new one. The page, the list and the input are separate observers of one
 * TagsEditorScreen, so a change made through the input reaches the list by way of that shared
 * object. The page closes once a save has succeeded.
 */
import { observer } from 'mobx-react-lite';
import { Tappable } from '@/ui_kit/basics/tappable';
import { DraftNotice } from '@/ui_kit/inputs/draft_notice';
import { SingleLineField } from '@/ui_kit/inputs/single_line_field';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import CloseIcon from '~icons/ic/round-close';
import type { ProviderShop } from '../../centre/provider_record';
import { ProviderTag } from '../provider_tag';
import { EditorFrame, EditorSection } from './editor_frame';
import { MAX_TAG_LENGTH, TagsEditorScreen } from './tags_editor_screen';

/**
 * Has the fields the screen needs to open with an empty list. Version 0 stands in where there is
 * no shop record to take a version from.
 */
const noShop = { tags: [], tagColors: [], version: 0 };

/** Starts empty for a provider without a shop. */
export const TagsEditorPage: PageView<{ shop?: ProviderShop }> = observer(({ shop = noShop, close }) => {
  const screen = useScreen((scope) => new TagsEditorScreen(scope, shop));
  const save = async () => {
    if (await screen.save()) close();
  };
  return (
    <EditorFrame
      title="主页标签"
      subtitle="单独维护对外展示标签"
      saveLabel="保存主页标签"
      onSave={save}
      isBusy={screen.draft.isSending}
    >
      <DraftNotice draft={screen.draft} />
      <EditorSection title="标签设置">
        <div className="flex flex-col gap-10">
          <p className="text-11 text-secondary">最多 8 个，每个不超过 12 个字</p>
          <TagList screen={screen} />
          <TagInput screen={screen} />
        </div>
      </EditorSection>
    </EditorFrame>
  );
});

/**
 * The text serves as the React key and as the argument of removeTag, which relies on texts being
 * unique; addTag keeps them so by not adding a text twice. With no tags the empty list is hidden
 * and leaves no gap in the column.
 */
const TagList = observer(({ screen }: { screen: TagsEditorScreen }) => (
  <ul className="flex flex-wrap gap-7 empty:hidden">
    {screen.tags.map(({ text, color }) => (
      <ProviderTag key={text} color={color} className="gap-4 ps-12 pe-8 text-12 font-bold">
        <span className="min-w-0 py-6 wrap-anywhere">{text}</span>
        <Tappable label={`移除 ${text}`} onTap={() => screen.removeTag(text)} className="tap">
          <CloseIcon className="size-15" />
        </Tappable>
      </ProviderTag>
    ))}
  </ul>
));

const TagInput = observer(({ screen }: { screen: TagsEditorScreen }) => {
  // A full list disables the button but not the field. Pressing enter still calls addTag, which
  // then shows the warning and keeps the text.
  const { isFull } = screen;
  return (
    <div className="flex items-center gap-8">
      <div className="min-w-0 grow">
        <SingleLineField
          value={screen.input}
          onChange={screen.setInput}
          maxLength={MAX_TAG_LENGTH}
          placeholder={isFull ? '最多添加 8 个标签' : '输入后回车添加'}
          aria-label="新标签"
          counter={false}
          onSubmit={screen.addTag}
        />
      </div>
      <Tappable
        disabled={isFull}
        onTap={screen.addTag}
        className={`min-h-48 shrink-0 rounded-14 px-15 text-14 font-bold ${
          isFull ? 'border bg-surface text-secondary' : 'bg-accent text-on-accent'
        }`}
      >
        添加
      </Tappable>
    </div>
  );
});
