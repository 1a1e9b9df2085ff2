/*
 * Lets a phone inspect, confirm or cancel a desktop login, and simulates the desktop that waits
 * for it. The page and the phone's routes share the login through its sid. The page reloads itself
 * until the status it reads has changed, and goes on reloading afterwards.
 */
import { html, raw } from 'hono/html';
import { renderSVG } from 'uqr';
import { anyone, type Routes } from '../routes';
import type { World } from '../world';
import { desktopLoginsIn, loginLink } from './desktop_logins';

export const desktopLoginRoutes: Routes = {
  'GET /app/scanLogin/info': ({ world, text }) => {
    const logins = desktopLoginsIn(world);
    const login = logins.find(text('sid'));
    return {
      sid: login.sid,
      clientType: 'desktop',
      clientName: 'Tavrel桌面端（Windows）',
      status: logins.statusOf(login),
      expireAt: Math.floor(login.expireAt / 1000),
    };
  },

  'POST /app/scanLogin/confirm': ({ world, me, text }) =>
    desktopLoginsIn(world).settle(text('sid'), 'confirmed', me),

  'POST /app/scanLogin/cancel': ({ world, me, text }) =>
    desktopLoginsIn(world).settle(text('sid'), 'cancelled', me),

  /** A simulated desktop, to open in another window and scan. */
  'GET /desktop': anyone(({ world, text }) => {
    // The first visit creates a login. Reloads bring its sid along, otherwise every reload would
    // show a new code.
    const sid = text('sid') || desktopLoginsIn(world).create().sid;
    return new Response(String(desktopPage(world, sid)), {
      headers: { 'Content-Type': 'text/html;charset=utf-8' },
    });
  }),
};

export const desktopLoginControls = {
  /** Returns the link in the desktop's QR code. */
  showDesktopCode(world: World) {
    const { sid } = desktopLoginsIn(world).create();
    return { sid, link: loginLink(sid) };
  },
};

function desktopPage(world: World, sid: string) {
  const logins = desktopLoginsIn(world);
  const login = logins.find(sid);
  // All four views are built on each request, so the account may still be missing here. The SVG
  // needs `raw`, because `html` escapes inserted strings.
  const views = {
    created: html`${raw(renderSVG(loginLink(sid)))}<p>请用手机扫码登录</p>`,
    confirmed: html`<p>已登录：${login.account?.nickname}</p>`,
    cancelled: html`<p>手机上取消了登录</p>`,
    expired: html`<p>二维码已过期</p>`,
  };
  // The refresh keeps the sid and so follows one login, while the link at the end leaves it out
  // and gets a new code.
  return html`<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta http-equiv="refresh" content="2;url=/desktop?sid=${sid}">
<title>桌面端</title>
<style>
  body { display: grid; place-content: center; min-height: 90vh; text-align: center; font: 18px system-ui }
  svg { width: 280px }
</style>
${views[logins.statusOf(login)]}
<p><a href="/desktop">刷新二维码</a></p>`;
}
