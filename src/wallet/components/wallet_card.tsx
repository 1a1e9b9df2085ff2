import type { ReactNode } from 'react';

/** The card around a section of the wallet. Pass its padding in `className`. */
export const WalletCard = ({ className = 'p-16', children }: { className?: string; children: ReactNode }) => (
  <div className={`rounded-20 bg-surface inset-ring inset-ring-border ${className}`}>{children}</div>
);
