/*
 * Lays out the shared page for the editors: a title and subtitle, a scrolling column of sections,
 * and a foot bar with the save button. It keeps no state, so the caller supplies both the save
 * action and the busy flag.
 */
import type { ReactNode } from 'react';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { FootBar } from '@/ui_kit/basics/foot_bar';
import { PageFrame } from '@/ui_kit/basics/page_frame';

interface EditorFrameProps {
  title: string;
  subtitle: string;
  saveLabel: string;
  /**
   * The editor pages pass an async function here. Its promise is not awaited in this component, so
   * closing the page after a successful save is the caller's job.
   */
  onSave: () => void;
  isBusy: boolean;
  children: ReactNode;
}

/** The frame of the pages that edit a part of a provider's home page. */
export const EditorFrame = ({ title, subtitle, saveLabel, onSave, isBusy, children }: EditorFrameProps) => (
  <PageFrame
    title={title}
    subtitle={subtitle}
    className="flex scroll-y flex-col gap-16 px-16 pt-8 pb-24"
    foot={
      <FootBar>
        <PrimaryActionButton label={saveLabel} onPressed={onSave} busy={isBusy} />
      </FootBar>
    }
  >
    {children}
  </PageFrame>
);

export const EditorSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section>
    <h2 className="mb-8 ps-4 text-14 font-bold">{title}</h2>
    <div className="rounded-16 border bg-surface p-16">{children}</div>
  </section>
);
