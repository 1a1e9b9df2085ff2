import { observer } from 'mobx-react-lite';
import type { ReactNode, Ref } from 'react';
import { MAX_TAG_LENGTH, MAX_TAGS, type ProfileText, textLimits } from '@/people/own_profile';
import { IconTile } from '@/ui_kit/basics/icon_tile';
import { Tappable } from '@/ui_kit/basics/tappable';
import { TextArea } from '@/ui_kit/inputs/text_area';
import { TextInput } from '@/ui_kit/inputs/text_input';
import type { Icon } from '@/ui_kit/theme/icon';
import NicknameIcon from '~icons/ic/outline-badge';
import BirthdayIcon from '~icons/ic/outline-cake';
import AddressIcon from '~icons/ic/outline-home';
import CityIcon from '~icons/ic/outline-location-city';
import ProvinceIcon from '~icons/ic/outline-map';
import BasicIcon from '~icons/ic/outline-person';
import GenderIcon from '~icons/ic/outline-wc';
import ChevronIcon from '~icons/ic/round-chevron-right';
import CloseIcon from '~icons/ic/round-close';
import BioIcon from '~icons/ic/round-edit-note';
import TagsIcon from '~icons/ic/round-sell';
import { genderLabels, type ProfileEditorScreen } from './profile_editor_screen';

interface SectionProps {
  icon: Icon;
  color: string;
  title: string;
  children: ReactNode;
}

const Section = ({ icon: Drawing, color, title, children }: SectionProps) => (
  <section className="overflow-hidden rounded-16 border bg-surface">
    <h2 className="flex items-center gap-8 px-14 pt-14 pb-6 text-14 font-bold">
      <Drawing className="size-17" style={{ color }} />
      {title}
    </h2>
    {children}
  </section>
);

interface RowProps {
  icon: Icon;
  color: string;
  label: string;
  children: ReactNode;
}

const Row = ({ icon, color, label, children }: RowProps) => (
  <div className="relative flex min-h-58 items-center gap-8 px-14 py-8">
    <IconTile icon={icon} color={color} size={30} />
    <span className="ms-4 w-60 shrink-0 text-14 font-semibold">{label}</span>
    {children}
  </div>
);

const FIELD =
  'flex min-h-40 min-w-0 grow items-center justify-end rounded-12 bg-page-background px-12 text-14 text-end';

interface TextRowProps extends Omit<RowProps, 'children'> {
  screen: ProfileEditorScreen;
  field: ProfileText;
  ref?: Ref<HTMLInputElement>;
}

const TextRow = observer(({ screen, field, ref, ...row }: TextRowProps) => (
  <Row {...row}>
    <span className={FIELD}>
      <TextInput
        ref={ref}
        value={screen.written[field]}
        onChange={(text) => screen.type(field, text)}
        maxLength={textLimits[field].limit}
        placeholder="未设置"
        aria-label={row.label}
        className="text-end"
      />
    </span>
  </Row>
));

const ChoiceRow = ({
  value,
  onTap,
  ...row
}: Omit<RowProps, 'children'> & { value: string; onTap: () => void }) => (
  <Row {...row}>
    <Tappable label={`${row.label}，${value}`} onTap={onTap} className={`${FIELD} gap-4`}>
      {value}
      <ChevronIcon className="-me-4 size-16 text-tertiary rtl:-scale-x-100" />
    </Tappable>
  </Row>
);

interface EditorProps {
  screen: ProfileEditorScreen;
}

export const BasicSection = observer(
  ({ screen, nickname }: EditorProps & { nickname: Ref<HTMLInputElement> }) => (
    <Section icon={BasicIcon} color="var(--color-accent)" title="基础资料">
      <TextRow
        screen={screen}
        field="nickname"
        ref={nickname}
        icon={NicknameIcon}
        color="var(--color-accent)"
        label="昵称"
      />
      <ChoiceRow
        icon={GenderIcon}
        color="#3b82f6"
        label="性别"
        value={genderLabels[screen.written.sex]}
        onTap={screen.chooseGender}
      />
      <ChoiceRow
        icon={BirthdayIcon}
        color="var(--color-companion)"
        label="生日"
        value={screen.written.birthday || '未设置'}
        onTap={screen.chooseBirthday}
      />
      <TextRow screen={screen} field="province" icon={ProvinceIcon} color="var(--color-info)" label="省份" />
      <TextRow screen={screen} field="city" icon={CityIcon} color="#14b8a6" label="城市" />
      <TextRow
        screen={screen}
        field="address"
        icon={AddressIcon}
        color="var(--color-warning)"
        label="详细地址"
      />
    </Section>
  ),
);

export const BioSection = observer(({ screen }: EditorProps) => (
  <Section icon={BioIcon} color="var(--color-info)" title="个性签名">
    <div className="px-14 pt-4 pb-14">
      <TextArea
        value={screen.written.bio}
        onChange={(text) => screen.type('bio', text)}
        maxLength={textLimits.bio.limit}
        minLines={3}
        maxLines={4}
        placeholder="描述一下现在的自己…"
        aria-label="个性签名"
      />
    </div>
  </Section>
));

export const TagsSection = observer(({ screen }: EditorProps) => {
  const { tags, tagText } = screen.written;
  return (
    <Section icon={TagsIcon} color="var(--color-companion)" title="我的标签">
      <div className="flex flex-col gap-12 px-14 pb-14">
        <p className="text-12 text-secondary">
          最多 {MAX_TAGS} 个，每个不超过 {MAX_TAG_LENGTH} 个字
        </p>
        {tags.length > 0 && (
          <ul className="flex flex-wrap gap-8">
            {tags.map((tag) => (
              <li
                key={tag}
                className="flex items-center gap-4 rounded-full bg-accent-tint py-6 ps-12 pe-8 text-13 font-semibold text-accent"
              >
                {tag}
                <Tappable label={`删除${tag}`} onTap={() => screen.removeTag(tag)} className="tap">
                  <CloseIcon className="size-15" />
                </Tappable>
              </li>
            ))}
          </ul>
        )}
        {tags.length < MAX_TAGS && (
          <div className="flex gap-10">
            <span className={`${FIELD} justify-start text-start`}>
              <TextInput
                value={tagText}
                onChange={screen.typeTag}
                maxLength={MAX_TAG_LENGTH}
                onSubmit={screen.addTag}
                placeholder="输入标签"
                aria-label="标签"
              />
            </span>
            <Tappable
              onTap={screen.addTag}
              className="min-h-44 shrink-0 rounded-12 bg-accent-tint px-18 text-13 font-bold text-accent"
            >
              添加
            </Tappable>
          </div>
        )}
      </div>
    </Section>
  );
});
