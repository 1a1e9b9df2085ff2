import { observer } from 'mobx-react-lite';
import { AttachmentGrid } from './attachment_grid';
import type { ContractCopies } from './contract_copies';

/** One side's copies, with a tile for more as long as they may be changed. */
export const CopiesEditor = observer(({ copies }: { copies: ContractCopies }) => (
  <AttachmentGrid
    attachments={copies.items}
    busy={copies.uploading || copies.isSubmitting}
    onAdd={copies.isOpen ? copies.add : undefined}
    onRemove={copies.isOpen && !copies.isSubmitting ? copies.remove : undefined}
  />
));
