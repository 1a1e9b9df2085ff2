/*
 * Shows the form for a provider's skill text and pictures. The screen object, created from the
 * given profile, holds the values; the inputs read them from it and report changes back to it.
 */
import { observer } from 'mobx-react-lite';
import { UploadImageGrid } from '@/ui_kit/files/upload_image_grid';
import { DraftNotice } from '@/ui_kit/inputs/draft_notice';
import { TextArea } from '@/ui_kit/inputs/text_area';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { ProviderProfile } from '../../centre/provider_record';
import { EditorFrame, EditorSection } from './editor_frame';
import { SkillsEditorScreen } from './skills_editor_screen';

export const SkillsEditorPage: PageView<{ profile: ProviderProfile }> = observer(({ profile, close }) => {
  const screen = useScreen((scope) => new SkillsEditorScreen(scope, profile));
  // Narrower than screen.isBusy, which is also true while pictures upload. During an upload the
  // save button is busy but the text can still be edited; the inputs are locked just while the
  // draft is being sent.
  const isSaving = screen.draft.isSending;
  const save = async () => {
    // A failed save returns false and leaves the page open with the input.
    if (await screen.save()) close();
  };
  return (
    <EditorFrame
      title="游戏技能"
      subtitle="单独维护技能文案和展示配图"
      saveLabel="保存游戏技能"
      onSave={save}
      isBusy={screen.isBusy}
    >
      <DraftNotice draft={screen.draft} />
      <EditorSection title="技能文案">
        <TextArea
          value={screen.text}
          onChange={screen.setText}
          maxLength={120}
          minLines={4}
          maxLines={5}
          placeholder="自定义填写擅长英雄、位置、段位或打法"
          aria-label="技能文案"
          disabled={isSaving}
        />
      </EditorSection>
      <EditorSection title="技能配图">
        <p className="mb-10 text-11 text-secondary">用于大神详情里的技能展示</p>
        <UploadImageGrid pictures={screen.pictures} disabled={isSaving} onOpen={screen.openImage} />
      </EditorSection>
    </EditorFrame>
  );
});
