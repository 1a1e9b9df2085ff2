import type { ComponentProps } from 'react';
import { SingleLineField } from '@/ui_kit/inputs/single_line_field';

interface WalletTextFieldProps extends Omit<ComponentProps<typeof SingleLineField>, 'counter'> {
  /** Stands in the empty field, and is its name for screen readers. */
  hint: string;
}

/** For names and numbers that no browser may fill in or remember. */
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
