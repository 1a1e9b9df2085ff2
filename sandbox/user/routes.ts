/*
 * Serves a user's own record, the search for other users, push devices, notification settings and
 * uploads. Most handlers read or write a store that belongs to the world, keyed by the caller's
 * account or by device. Lookups differ in how they fail: the query refuses when nobody is found,
 * while the search answers null.
 */
import { accountsIn } from '../accounts';
import { keepUpload } from '../files';
import { type Routes, refuse } from '../routes';
import { devicesIn } from './devices';
import { defaultNotificationSettings, notificationSettingsIn, sounds } from './notification_settings';
import { accountWithAnyId, publicUser, relationRow } from './public_user';
import { userRecord } from './user_record';

export const userRoutes: Routes = {
  'GET /app/user/getInfo': ({ world, me }) => userRecord(world, me),

  'GET /app/user/query': ({ world, me, text }) => {
    const username = text('username').trim();
    // A username takes precedence, and `id` is read only when the username is blank. That id may
    // be an account id or a chat user id.
    const account = username ? accountsIn(world).withUsername(username) : accountWithAnyId(world, text('id'));
    return publicUser(world, me, account ?? refuse('该用户不存在或账号已注销'));
  },

  /** Finds a user by their exact ID. */
  'GET /app/search/users': ({ world, me, text }) => {
    const account = accountsIn(world).withUsername(text('userId').trim());
    return account ? relationRow(world, me, account) : null;
  },

  'PUT /app/user/device': ({ world, me, text }) => {
    // Both are required: the device id is the key under which the device is stored, and the token
    // is stored with it.
    if (!text('deviceId') || !text('token')) refuse('推送设备信息不完整');
    // Registering a known device id replaces its entry, which moves the device to this account.
    devicesIn(world).register({
      accountId: me.id,
      deviceId: text('deviceId'),
      platform: text('platform'),
      pushProvider: text('pushProvider'),
      token: text('token'),
    });
  },

  'DELETE /app/user/device': ({ world, me, text }) => devicesIn(world).remove(me.id, text('deviceId')),

  'PUT /app/user/device/badge': ({ world, me, int }) => {
    devicesIn(world).badges.set(me.id, int('count'));
  },

  'GET /app/user/notification/setting': ({ world, me }) =>
    notificationSettingsIn(world).get(me.id) ?? defaultNotificationSettings,

  'PUT /app/user/notification/setting': ({ world, me, text }) => {
    // Until an account saves something, this is the shared default object, so it must not be
    // changed in place.
    const current = notificationSettingsIn(world).get(me.id) ?? defaultNotificationSettings;
    // Goes through the known names only, so other fields in the request are ignored and missing
    // ones keep their value. Sending just `soundKey` "sound_2" changes that one setting and copies
    // the other six.
    const changed = Object.entries(current).map(([name, value]) => [name, text(name) || value]);
    notificationSettingsIn(world).set(me.id, Object.fromEntries(changed));
  },

  'GET /app/user/notification/sounds': () => sounds,

  /** Stored only by the chat. The real backend needs it to suppress pushes of muted chats. */
  'PUT /app/user/notification/conversation': ({ text }) => {
    if (!text('conversationId')) refuse('会话不存在');
  },

  'POST /app/resource/oss/upload': ({ world, sent }) =>
    sent.file instanceof File ? keepUpload(world, sent.file) : refuse('请选择要上传的文件'),
};
