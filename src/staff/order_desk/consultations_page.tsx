import { QuotesPage } from '@/orders/quotes/consult/quotes_page';
import type { PageView } from '@/ui_kit/navigation';
import { ReceptionMessageTiles } from '../reception/reception_message_tiles';
import { orderReception } from '../reception/reception_settings';
import { ReceptionStatusBar } from '../reception/reception_status_bar';

const heading = { title: '客服咨询', subtitle: '待接待的咨询点进去接待' };

/** The open consultations, and the reception settings. */
export const StaffConsultationsPage: PageView = ({ close }) => (
  <QuotesPage isIssued heading={heading} close={close}>
    <div className="flex flex-col gap-10 pb-10">
      <ReceptionStatusBar settings={orderReception} />
      <ReceptionMessageTiles settings={orderReception} />
    </div>
  </QuotesPage>
);
