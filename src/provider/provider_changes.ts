import { RecordChanges } from '@/core/values/record_changes';
import type { PublicProviderDetail } from './public/public_provider';

/** Changes of a provider's public record, by the provider or by the viewer (favourites). */
export const providerChanges = new RecordChanges<PublicProviderDetail>();
