import { openExternalUri } from '@/platform/links';
import { IconTile } from '@/ui_kit/basics/icon_tile';
import { Tappable } from '@/ui_kit/basics/tappable';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import { copyTextWithToast } from '@/ui_kit/overlays/copy_text';
import type { Icon } from '@/ui_kit/theme/icon';
import ChatIcon from '~icons/ic/outline-chat-bubble-outline';
import MailIcon from '~icons/ic/outline-mail';
import PhoneIcon from '~icons/ic/outline-phone';
import QqIcon from '~icons/ic/outline-question-answer';
import ChevronIcon from '~icons/ic/round-chevron-right';
import type { ServiceContactInfo } from './service_contact';

interface Channel {
  icon: Icon;
  tint: string;
  caption: string;
  /** The label in the settings row. */
  shortName: string;
  value: string;
  onTap: () => void;
}

export function contactChannels(contacts: ServiceContactInfo): Channel[] {
  const { servicePhone, serviceEmail, serviceWeChat, serviceQQ } = contacts;
  const channels: Channel[] = [
    {
      icon: PhoneIcon,
      tint: 'var(--color-success)',
      caption: '服务热线',
      shortName: '电话',
      value: servicePhone,
      onTap: () => openExternalUri(`tel:${servicePhone}`),
    },
    {
      icon: MailIcon,
      tint: 'var(--color-info)',
      caption: '客服邮箱',
      shortName: '邮箱',
      value: serviceEmail,
      onTap: () => openExternalUri(`mailto:${serviceEmail}`),
    },
    {
      icon: ChatIcon,
      tint: 'var(--color-confirm)',
      caption: '客服微信',
      shortName: '微信',
      value: serviceWeChat,
      onTap: () => copyTextWithToast(serviceWeChat, '微信号已复制'),
    },
    {
      icon: QqIcon,
      tint: 'var(--color-accent)',
      caption: '客服 QQ',
      shortName: 'QQ',
      value: serviceQQ,
      onTap: () => copyTextWithToast(serviceQQ, 'QQ 号已复制'),
    },
  ];
  return channels.filter(({ value }) => value);
}

export function showServiceContacts(contacts: ServiceContactInfo) {
  const channels = contactChannels(contacts);
  return showContentSheet({
    title: '联系服务团队',
    subtitle: contacts.serviceWorkTime,
    body: () => (
      <div className="flex flex-col gap-9">
        {channels.map((channel) => (
          <ServiceContactRow key={channel.caption} {...channel} />
        ))}
        {!channels.length && <p className="py-24 text-center text-13 text-secondary">暂未配置联系方式</p>}
      </div>
    ),
  });
}

const ServiceContactRow = ({ icon, tint, caption, value, onTap }: Channel) => (
  <Tappable
    onTap={onTap}
    press="shrink"
    className="flex w-full items-center gap-12 rounded-16 bg-page-background p-12 text-start"
  >
    <IconTile icon={icon} color={tint} size={38} />
    <span className="min-w-0 grow">
      <span className="block text-11 text-secondary">{caption}</span>
      <span className="mt-2 block truncate text-14 font-extrabold">{value}</span>
    </span>
    <ChevronIcon className="size-20 shrink-0 text-tertiary" />
  </Tappable>
);
