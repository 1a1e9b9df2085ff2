import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { findCatalogueGame } from '@/games/game_catalogue';
import { ServiceTypeIcon } from '@/games/service_marks';
import { serviceTypeOf } from '@/games/service_types';
import { Tappable } from '@/ui_kit/basics/tappable';
import { TextArea } from '@/ui_kit/inputs/text_area';
import { TextInput } from '@/ui_kit/inputs/text_input';
import { GameIcon } from '@/ui_kit/media/game_icon';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import ChevronIcon from '~icons/ic/round-expand-more';
import type { BadgeApplicationScreen } from './application_screen';
import { type BadgeFormField, isGameField, optionsFor } from './form_fields';

interface FieldProps {
  field: BadgeFormField;
  screen: BadgeApplicationScreen;
}

/** A question of the form with its label. */
export const ApplicationField = ({ field, screen }: FieldProps) => {
  const Input = field.type === 'select' ? SelectField : TextField;
  return (
    <div>
      <p className="mb-8 text-13 font-bold wrap-anywhere">
        {field.label}
        {field.required && <span className="text-danger"> *</span>}
      </p>
      <Input field={field} screen={screen} />
    </div>
  );
};

const TextField = observer(({ field, screen }: FieldProps) => {
  const { key, label, type, placeholder, maxLength } = field;
  const input = {
    'aria-label': label,
    placeholder: placeholder || `请输入${label}`,
    value: screen.answers[key] ?? '',
    onChange: (text: string) => screen.answer(field, text),
  };
  if (type === 'textarea') {
    return (
      <TextArea
        {...input}
        maxLength={maxLength ?? Number.POSITIVE_INFINITY}
        minLines={4}
        maxLines={8}
        // Hides the counter: the limits are wide, and some fields have none.
        className="*:last:hidden"
      />
    );
  }
  return (
    <div className="flex min-h-50 rounded-16 border bg-page-background px-14 text-14">
      <TextInput {...input} maxLength={maxLength} action="next" />
    </div>
  );
});

const SelectField = observer(({ field, screen }: FieldProps) => {
  const { key, label } = field;
  const options = optionsFor(field, screen.answers);
  const value = screen.answers[key];
  const chosen = options.find((option) => option.value === value);
  const choose = async () => {
    const picked = await showOptionSheet({
      title: label,
      selected: value,
      options: options.map((option) => ({
        value: option.value,
        title: option.label,
        leading: optionMark(key, option.value),
      })),
    });
    if (picked !== undefined) screen.choose(field, picked);
  };
  return (
    <Tappable
      label={`${label}，${chosen?.label ?? '未选择'}`}
      disabled={!options.length}
      onTap={choose}
      className="flex min-h-50 w-full items-center gap-8 rounded-16 border bg-page-background px-14 py-10 text-left text-14"
    >
      {chosen && serviceTypeOf(chosen.value) && <ServiceTypeIcon serviceType={chosen.value} size={26} />}
      <span className={`min-w-0 flex-1 truncate ${chosen ? '' : 'text-tertiary'}`}>
        {chosen?.label ?? hintOf(field, options.length > 0)}
      </span>
      <ChevronIcon className="size-20 shrink-0 text-tertiary" />
    </Tappable>
  );
});

function hintOf({ label, placeholder, dependsOn }: BadgeFormField, hasOptions: boolean): string {
  if (hasOptions) return placeholder || `请选择${label}`;
  if (!dependsOn) return '暂无可选项';
  return `请先选择${isGameField(dependsOn) ? '游戏' : '前置项目'}`;
}

/** The icon of the game or service that the option names. */
function optionMark(key: string, value: string): ReactNode {
  const game = isGameField(key) && findCatalogueGame(value);
  if (game) return <GameIcon game={game} size={30} radius={9} />;
  return serviceTypeOf(value) && <ServiceTypeIcon serviceType={value} size={30} />;
}
