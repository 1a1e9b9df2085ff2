import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { pages } from '@/app/navigation/pages';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { KeptPart, type PageView, push } from '@/ui_kit/navigation';
import QueueIcon from '~icons/ic/round-assignment';
import EntryIcon from '~icons/ic/round-edit-note';
import { WorkbenchBottomBar } from '../components/workbench_bottom_bar';
import { orderReception } from '../reception/reception_settings';
import { ReceptionStatusBar } from '../reception/reception_status_bar';
import { ManualEntryView } from './manual_entry/manual_entry_view';
import { StaffOrderQueueView } from './queue/queue_view';

const tabs = [
  { tab: 'queue', title: '待办订单', label: '待办', icon: QueueIcon, View: StaffOrderQueueView },
  { tab: 'entry', title: '录单', label: '录单', icon: EntryIcon, View: ManualEntryView },
] as const;

/** The workbench of customer service, with the order queue and the entry of external orders. */
export const StaffOrderWorkbenchPage: PageView<{ title?: string }> = observer(({ title: entryTitle }) => {
  const [current, setCurrent] = useState<(typeof tabs)[number]['tab']>('queue');
  const { title } = tabs.find(({ tab }) => tab === current)!;
  return (
    <PageFrame
      title={title}
      subtitle={entryTitle === title ? undefined : entryTitle}
      actionLabel="咨询"
      onAction={() => push(pages.staffConsultations)}
      className="flex flex-col"
      foot={<WorkbenchBottomBar items={tabs} current={current} onSelected={setCurrent} />}
    >
      <div className="relative z-1 px-16 pt-2 pb-6">
        <ReceptionStatusBar settings={orderReception} />
      </div>
      {tabs.map(({ tab, View }) => (
        <KeptPart key={tab} shown={tab === current}>
          <div className="min-h-0 grow">
            <View />
          </div>
        </KeptPart>
      ))}
    </PageFrame>
  );
});
