import type { ReactNode } from 'react';

/** The panel around a group of things in the wallet; `className` says what lies between edge and content. */
export const WalletCard = ({ className = 'p-16', children }: { className?: string; children: ReactNode }) => (
  <div className={`rounded-20 bg-surface inset-ring inset-ring-border ${className}`}>{children}</div>
);
