import type { ComponentProps } from 'react';
import { SingleLineField } from '@/ui_kit/inputs/single_line_field';

interface WalletTextFieldProps extends Omit<ComponentProps<typeof SingleLineField>, 'counter'> {
  /** The placeholder, which is also the name for screen readers. */
  hint: string;
}

/** For names and numbers that browsers must not autofill or save. */
export const WalletTextField = ({ hint, ...field }: WalletTextFieldProps) => (
  <SingleLineField
    {...field}
    counter={false}
    placeholder={hint}
    aria-label={hint}
    data-1p-ignore
    data-lpignore="true"
    className="font-semibold placeholder:font-medium"
  />
);
