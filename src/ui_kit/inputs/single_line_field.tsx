import { FieldCounter } from './field_counter';
import { TextInput, type TextInputProps } from './text_input';

/** The boxed one-line input for short form values. */
export function SingleLineField(props: TextInputProps) {
  return (
    <div className="flex flex-col rounded-16 border bg-page-background px-14 pt-14 pb-10 text-14">
      <TextInput {...props} />
      {props.maxLength !== undefined && <FieldCounter text={props.value} maxLength={props.maxLength} />}
    </div>
  );
}
