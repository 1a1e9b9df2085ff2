import type { ReactNode } from 'react';
import { TextInput, type TextInputProps } from './text_input';

interface FormInputFieldProps extends TextInputProps {
  icon: ReactNode;
  /** Hides the text, for passwords. */
  obscure?: boolean;
  /** Shown after the text, such as the button that sends a code. */
  trailing?: ReactNode;
}

/** The input of the sign-in and security forms. It is highlighted while focused. */
export function FormInputField({ icon, obscure, trailing, ...input }: FormInputFieldProps) {
  return (
    <div className="group flex min-h-52 items-center gap-11 rounded-14 bg-white/72 px-15 text-14 inset-ring inset-ring-border transition-shadow duration-160 has-[input:focus]:inset-ring-[1.4px] has-[input:focus]:inset-ring-accent dark:bg-black/18">
      <span className="text-[19px] text-tertiary group-has-[input:focus]:text-accent">{icon}</span>
      <TextInput
        {...input}
        type={obscure ? 'password' : 'text'}
        className="font-semibold placeholder:font-medium"
      />
      {trailing}
    </div>
  );
}
