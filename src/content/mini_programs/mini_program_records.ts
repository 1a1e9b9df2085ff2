import { exactTextOf } from '@/core/values/readers';
import { HostRecords } from '../web/host_records';

/** What a mini program calls itself. */
export interface MiniProgramVisit {
  title: string;
  icon: string;
  description: string;
}

/** Which mini programs the user opened, and when he did last. Those of the app have hosts of their own. */
export const miniProgramRecords = new HostRecords<MiniProgramVisit>('mini_program_records', (json) => ({
  title: exactTextOf(json.title),
  icon: exactTextOf(json.icon),
  description: exactTextOf(json.description),
}));
