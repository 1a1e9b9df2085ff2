import { createHash, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { crowdNames } from './crowd';
import { type World, worldPart } from './world';

export interface Account {
  readonly id: string;
  /** The user id in the chat. Differs from the account id, so that a mix-up is noticed. */
  readonly imUserId: string;
  phone: string;
  username: string;
  /** The grade of a premium ID, "" for an ordinary user name. */
  premiumLevel: '' | 'S' | 'A' | 'B';
  nickname: string;
  avatar: string;
  /** "0" for male, "1" for female, "2" if unknown. */
  sex: '0' | '1' | '2';
  bio: string;
  province: string;
  city: string;
  /** More precise than the city. Only the owner sees it. */
  address: string;
  tags: string[];
  /** Such as "2001-07-16", or "". */
  birthday: string;
  /** The URLs of the pictures behind the profile card and above the posts. */
  profileCardCover: string;
  momentsCover: string;
  userLevel: number;
  /** The platform's own account, which users cannot answer. */
  official: boolean;
  passwordHash: string;
  fundPasswordHash: string;
  readonly createdAt: number;
}

/** The demo accounts in the README, in the same order. */
export const demoPhones = {
  buyer: '13800000001',
  provider: '13800000002',
  secondProvider: '13800000003',
  orderService: '13800000004',
  hr: '13800000005',
  newcomer: '13800000006',
} as const;

export const isStaff = ({ phone }: Account) => phone === demoPhones.orderService || phone === demoPhones.hr;

const demoId = (index: number) => `189374512098643100${index + 1}`;

/** The ID shown in the app: eight digits. The divisor is a prime, so that consecutive ids never collide. */
const usernameOf = (id: string) => String(10_000_000n + ((BigInt(id) * 48_271n) % 10_000_019n));

export const demoUsernames = Object.fromEntries(
  Object.keys(demoPhones).map((who, index) => [who, usernameOf(demoId(index))]),
) as Record<keyof typeof demoPhones, string>;

interface Person {
  file: string;
  name: string;
  gender: 'MALE' | 'FEMALE';
}

const catalogue = JSON.parse(readFileSync(new URL('./world/catalogue.json', import.meta.url), 'utf8'));
const people: Person[] = catalogue.avatars;
const covers: { file: string }[] = catalogue.covers;

const demoNames: Record<string, string> = {
  [demoPhones.buyer]: '阿豪',
  [demoPhones.provider]: '南枝',
  [demoPhones.secondProvider]: '阿野',
  [demoPhones.orderService]: '思语',
  [demoPhones.hr]: '慧姐',
};

/** Users who have a premium ID from the start. */
const premiumOwners: Record<string, Pick<Account, 'username' | 'premiumLevel'>> = {
  橙子: { username: '66666', premiumLevel: 'S' },
  林小夏: { username: '131420', premiumLevel: 'A' },
  可乐: { username: '5201314', premiumLevel: 'B' },
};

const bios = [
  '晚上八点以后基本在线，输赢都开心',
  '话不多，但是会一直陪你打到赢',
  '白天上班，夜里开黑，周末全天',
  '喜欢研究新版本，欢迎一起试套路',
  '声音比技术好一点点',
  '稳一点，我们能赢',
];
const homes = [
  ['浙江省', '杭州市'],
  ['四川省', '成都市'],
  ['广东省', '深圳市'],
  ['江苏省', '南京市'],
  ['湖北省', '武汉市'],
] as const;
const interests = ['夜猫子', '稳打野', '声音治愈', '耐心教学', '爱唱歌', '养猫', '深夜食堂'];

export function hashSecret(secret: string): string {
  const salt = randomBytes(16).toString('hex');
  return `${salt}:${digest(secret, salt)}`;
}

export function matchesSecret(secret: string, hash: string): boolean {
  const [salt, expected] = hash.split(':');
  if (!salt || !expected) return false;
  return timingSafeEqual(Buffer.from(digest(secret, salt)), Buffer.from(expected));
}

const digest = (secret: string, salt: string) => scryptSync(secret, salt, 32, { N: 1024 }).toString('hex');

/** Hashed once for all seeded accounts, because hashing is slow on purpose. */
const demoPassword = hashSecret('demo1234');
const demoFundPassword = hashSecret('135790');

class Accounts {
  private readonly byId = new Map<string, Account>();
  private readonly byImUserId = new Map<string, Account>();
  private readonly cast: Map<string, Account>;
  /** The demo accounts, even after a change of their phone numbers. */
  readonly demo: Account[];
  /** Two thousand generated users who fill lists and groups. */
  readonly crowd: Account[];

  constructor(private readonly world: World) {
    for (const [index, phone] of Object.values(demoPhones).entries()) {
      const person = people.find(({ name }) => name === demoNames[phone]);
      this.seed(demoId(index), phone, person);
    }
    this.demo = this.all();
    const others = people.filter(({ name }) => !Object.values(demoNames).includes(name));
    for (const [index, person] of others.entries()) {
      this.seed(`18937451209864320${10 + index}`, `139000000${10 + index}`, person);
    }
    this.add({
      id: '1893745120986430999',
      phone: '10000000000',
      username: 'tavrel',
      nickname: 'Tavrel小助手',
      avatar: this.world.picture('badges/platform.webp'),
      bio: '新版本、活动和安全提醒',
      official: true,
    });
    for (const [index, name] of crowdNames.entries()) {
      const { file, gender } = people[index % people.length]!;
      // Some users have no avatar.
      const person = { name, gender, file: index % 4 === 3 ? '' : file };
      this.seed(`189374512098644${1000 + index}`, `1360000${1000 + index}`, person);
    }
    this.cast = new Map(this.all().map((account) => [account.nickname, account]));
    this.crowd = crowdNames.map((name) => this.named(name));
  }

  all(): Account[] {
    return [...this.byId.values()];
  }

  /** Finds a seeded account by its initial nickname. */
  named(name: string): Account {
    return this.cast.get(name)!;
  }

  find(id: string): Account | undefined {
    return this.byId.get(id);
  }

  withPhone(phone: string): Account | undefined {
    return this.all().find((account) => account.phone === phone);
  }

  /** Finds an account by user name or phone number. */
  withLoginName(name: string): Account | undefined {
    return this.withPhone(name) ?? this.withUsername(name);
  }

  withUsername(username: string): Account | undefined {
    return this.all().find((account) => account.username === username);
  }

  withImUserId(imUserId: string): Account | undefined {
    return this.byImUserId.get(imUserId);
  }

  register(phone: string): Account {
    return this.add({ id: this.world.newId(), phone });
  }

  private seed(id: string, phone: string, person: Person | undefined) {
    if (!person) return this.add({ id, phone, passwordHash: demoPassword });
    const index = this.byId.size;
    const [province, city] = homes[index % homes.length]!;
    return this.add({
      id,
      phone,
      ...premiumOwners[person.name],
      nickname: person.name,
      avatar: person.file && this.world.picture(person.file),
      sex: person.gender === 'MALE' ? '0' : '1',
      bio: bios[index % bios.length],
      province,
      city,
      tags: [interests[index % interests.length]!, interests[(index + 3) % interests.length]!],
      birthday: `${1996 + (index % 9)}-0${1 + (index % 7)}-${10 + (index % 18)}`,
      profileCardCover: this.world.picture(covers[index % covers.length]!.file),
      momentsCover: this.world.picture(covers[(index + 5) % covers.length]!.file),
      // Each level from 1 to 100 is equally frequent.
      userLevel: ((11 + index * 37) % 100) + 1,
      passwordHash: demoPassword,
      fundPasswordHash: demoFundPassword,
    });
  }

  private add(known: Partial<Account> & { id: string; phone: string }): Account {
    const account: Account = {
      imUserId: `tv_${createHash('sha256').update(known.id).digest('hex').slice(0, 12)}`,
      username: usernameOf(known.id),
      premiumLevel: '',
      nickname: `用户${known.phone.slice(-4)}`,
      avatar: '',
      sex: '2',
      bio: '',
      province: '',
      city: '',
      address: '',
      tags: [],
      birthday: '',
      profileCardCover: '',
      momentsCover: '',
      userLevel: 1,
      official: false,
      passwordHash: '',
      fundPasswordHash: '',
      createdAt: this.world.now(),
      ...known,
    };
    this.byId.set(account.id, account);
    this.byImUserId.set(account.imUserId, account);
    return account;
  }
}

export const accountsIn = worldPart((world) => new Accounts(world));
