import { accountsIn } from './accounts';
import { announcementsIn } from './announcements/announcements';
import { seedAnnouncements } from './announcements/seeds';
import { seedApplications } from './chat/groups/application_seeds';
import { applicationsIn } from './chat/groups/applications';
import { groupsIn } from './chat/groups/groups';
import { seedGroups } from './chat/groups/seeds';
import { inboxesIn } from './chat/inboxes';
import { seedChats } from './chat/seeds/seeds';
import { threadsIn } from './chat/threads';
import { interactionsIn } from './community/interactions';
import { communityIn } from './community/moments';
import { seedInteractions } from './community/seeds/interactions';
import { seedMoments } from './community/seeds/moments';
import { savedMessagesIn } from './favourites/saved_messages';
import { seedSavedMessages } from './favourites/seeds';
import { relationsIn } from './follows/relations';
import { seedRelations } from './follows/seeds';
import { noticesIn } from './notices/notices';
import { seedNotices } from './notices/seeds';
import { catchUp as catchUpOrders } from './orders/due';
import { ordersIn } from './orders/orders';
import { expireQuotes } from './orders/quotes/changes';
import { quotesIn } from './orders/quotes/quote';
import { seedOrders } from './orders/seeds/orders';
import { seedQuotes } from './orders/seeds/quotes';
import { catchUp as catchUpCareers } from './providers/career/due';
import { careersIn } from './providers/career/records';
import { seedCareers } from './providers/career/seeds';
import { providersIn } from './providers/providers';
import { seedProviders } from './providers/seeds';
import { seedHistory } from './wallet/history';
import { ledgerIn } from './wallet/ledger';

/**
 * Registers the seed data of all features. It is created on first use, so that the sandbox starts quickly. Chores
 * are only added then, too.
 */
export function writePast() {
  relationsIn.past = seedRelations;
  providersIn.past = seedProviders;
  ledgerIn.past = seedHistory;

  groupsIn.past = seedGroups;
  threadsIn.past = seedChats;
  inboxesIn.past = threadsIn;
  applicationsIn.past = (world, applications) => {
    applications.rows = seedApplications(world);
  };

  communityIn.past = (world, community) => {
    community.moments = seedMoments(world);
    // The notices add their comments to the posts.
    interactionsIn(world);
  };
  interactionsIn.past = (world, interactions) => {
    interactions.rows = seedInteractions(world);
  };
  savedMessagesIn.past = (world, saved) => {
    saved.set(accountsIn(world).named('阿豪').id, seedSavedMessages(world));
  };
  noticesIn.past = (world, notices) => {
    notices.rows = seedNotices(world);
  };
  announcementsIn.past = (world, announcements) => {
    announcements.rows = seedAnnouncements(world);
  };

  ordersIn.past = (world, orders) => {
    seedOrders(world, orders);
    world.chores.push(() => catchUpOrders(world));
  };
  quotesIn.past = (world, quotes) => {
    seedQuotes(world, quotes);
    world.chores.push(() => expireQuotes(world));
  };
  careersIn.past = (world, careers) => {
    seedCareers(world, careers);
    world.chores.push(() => catchUpCareers(world));
  };
}
