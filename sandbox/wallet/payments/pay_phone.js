// The payment apps of a simulated phone. They let the user choose the outcome of a payment, unless the
// sandbox defines it.
(() => {
  const otherShell = window.nativeShell;

  const ask = async (call) => {
    const answer = await fetch('/phone/pay_apps', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(call),
    });
    return (await answer.json()).data;
  };

  window.nativeShell = {
    async call(channel, method, args) {
      if (!/^kelvaro\/(wechat_pay|alipay|store_kit)$/.test(channel)) {
        if (otherShell) return otherShell.call(channel, method, args);
        throw { code: 'no_handler' };
      }
      let reply = await ask({ channel, method, args });
      if (!reply) throw { code: 'no_handler' };
      if (reply.sheet) reply = await ask({ channel, method, args, outcome: await choose(reply.sheet) });
      for (const event of reply.events ?? []) {
        setTimeout(() => window.callApp(event.channel, event.method, event.args), event.afterMs ?? 0);
      }
      return 'answer' in reply ? reply.answer : new Promise(() => {});
    },
  };

  /** The payment app covers this one, which is in the background meanwhile. */
  async function choose({ title, price, choices }) {
    const page = document.createElement('dialog');
    page.dataset.testid = 'payApp';
    page.style.cssText = `width:min(320px,88vw);margin:auto;border:0;border-radius:20px;padding:20px;font:15px sans-serif;
      color:#18182a;background:#fff;box-shadow:0 14px 30px #0004`;
    page.append(
      line(title, 'color:#5c5c72'),
      line(price, 'font-size:28px;font-weight:900;margin:4px 0 14px'),
    );
    window.callApp('kelvaro/lifecycle', 'onStateChanged', 'paused');
    const outcome = await new Promise((resolve) => {
      for (const choice of choices) {
        const button = line(
          choice.label,
          `display:block;width:100%;min-height:44px;margin-top:8px;border:0;
          border-radius:12px;font:inherit;color:inherit;background:#f0f1f7`,
          'button',
        );
        button.onclick = () => resolve(choice.outcome);
        page.append(button);
      }
      page.oncancel = () => resolve('cancelled');
      document.body.append(page);
      page.showModal();
    });
    page.remove();
    setTimeout(() => window.callApp('kelvaro/lifecycle', 'onStateChanged', 'resumed'), 300);
    return outcome;
  }

  function line(text, style, tag = 'div') {
    const element = document.createElement(tag);
    element.textContent = text;
    element.style.cssText = `text-align:center;${style}`;
    return element;
  }
})();
