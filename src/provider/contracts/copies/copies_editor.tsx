import { observer } from 'mobx-react-lite';
import { AttachmentGrid } from './attachment_grid';
import type { ContractCopies } from './contract_copies';

interface CopiesEditorProps {
  copies: ContractCopies;
  /** They are on their way to the backend, and rest until then. */
  isSending: boolean;
}

/** One side's copies, with a tile for more as long as they may be changed. */
export const CopiesEditor = observer(({ copies, isSending }: CopiesEditorProps) => (
  <AttachmentGrid
    attachments={copies.items}
    busy={copies.uploading || isSending}
    onAdd={copies.isOpen ? copies.add : undefined}
    onRemove={copies.isOpen && !isSending ? copies.remove : undefined}
  />
));
