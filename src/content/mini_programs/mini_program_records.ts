import { exactTextOf } from '@/core/values/readers';
import { HostRecords } from '../web/host_records';

/** The name and icon of a mini program when it was last opened. */
export interface MiniProgramVisit {
  title: string;
  icon: string;
  description: string;
}

/** The recently opened mini programs. Pages of the app are stored under made-up hosts. */
export const miniProgramRecords = new HostRecords<MiniProgramVisit>('mini_program_records', (json) => ({
  title: exactTextOf(json.title),
  icon: exactTextOf(json.icon),
  description: exactTextOf(json.description),
}));
