import { RecordChanges } from '@/core/values/record_changes';
import type { PublicProviderDetail } from './public/public_provider';

/** What others see of a provider has changed: by himself, or as the viewer's favourite. */
export const providerChanges = new RecordChanges<PublicProviderDetail>();
