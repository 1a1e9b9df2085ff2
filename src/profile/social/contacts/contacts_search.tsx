import { observer } from 'mobx-react-lite';
import { SearchField } from '@/ui_kit/inputs/search_field';
import type { ContactsScreen } from './contacts_screen';

interface ContactsSearchProps {
  screen: ContactsScreen;
  placeholder: string;
}

/** Stays at the top of a list while it scrolls. */
export const ContactsSearch = observer(({ screen, placeholder }: ContactsSearchProps) => (
  <div className="sticky top-0 z-1 bg-page-background px-16 py-8">
    <SearchField value={screen.search} onChange={screen.type} placeholder={placeholder} />
  </div>
));
