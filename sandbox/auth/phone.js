// Simulates the native phone functions in the browser: a SIM card whose carrier can sign in its owner, and
// the carrier's page, drawn with the app's settings.
(() => {
  // Set only while the carrier's page is open. Callers outside the page use `?.`, so a dismissal
  // without a page does nothing.
  let closePage;

  const ask = (path) => fetch(path, { method: 'POST' }).then((answer) => answer.json());

  const methods = {
    // An empty code means that the carrier is available. With "600008" the answer is `available:
    // false` and the same code.
    async prepare() {
      const { carrier, unavailableCode } = (await ask('/phone/carrier')).data;
      return { available: !unavailableCode, carrier, code: unavailableCode, msg: '' };
    },
    // The promise stays pending while the page is open and resolves with the answer that closes
    // it.
    login: (design) => new Promise((resolve) => openPage(design, resolve)),
    dismiss: () => closePage?.({ outcome: 'cancelled', code: 'dismissed' }),
  };

  window.nativeShell = {
    async call(channel, method, args) {
      if (channel === 'quintor/number_auth' && methods[method]) return methods[method](args);
      throw { code: 'no_handler' };
    },
  };

  async function openPage(design, resolve) {
    const { phone } = (await ask('/phone/carrier')).data;
    const page = document.createElement('dialog');
    page.dataset.testid = 'carrierPage';
    page.style.cssText = `position:fixed;inset:0;width:100%;height:100%;max-width:none;max-height:none;
      margin:0;padding:0;border:0;color:${color(design.textColor)};background:${color(design.backgroundColor)}`;
    // The answer is spread last, so its own code replaces the empty default. `agreement` is
    // declared further down, which works because no await lies between and nothing can call this
    // before it exists.
    closePage = (answer) => {
      page.remove();
      closePage = undefined;
      resolve({ privacyChecked: agreement.checked, code: '', msg: '', ...answer });
    };
    page.oncancel = () => closePage({ outcome: 'cancelled' });

    const backdrop = picture(design.backgroundImage);
    // The parts of the page are positioned without a z-index, so later ones lie on top. The
    // backdrop must come first, then the overlays, and the controls last.
    if (backdrop) page.append(place(backdrop, [0, 0, design.screenWidth, design.screenHeight]));
    for (const { image, frame, action } of design.overlays ?? []) {
      const overlay = place(picture(image), frame);
      if (action) overlay.onclick = () => closePage({ outcome: 'action', action });
      page.append(overlay);
    }

    const number = place(document.createElement('div'), design.numberFrame);
    // Hides the fourth to seventh digits: 13800000001 becomes 138****0001.
    number.textContent = phone.replace(/^(\d{3})\d{4}/, '$1****');
    // Must append with `+=`, because `place` has put the position into the same style text.
    number.style.cssText += `text-align:center;font-weight:900;font-size:${design.numberFontSize}px`;

    const button = place(document.createElement('button'), design.loginButtonFrame);
    button.textContent = design.loginButtonText;
    button.style.cssText += `border:0;color:${color(design.buttonTextColor)};font-size:${design.loginButtonFontSize}px;
      background:${backgroundOf(design.loginButtonImage, design.primaryColor)}`;
    // Without consent no token is requested. The box is `required`, so the browser shows its own
    // hint there.
    button.onclick = () => (agreement.checked ? logIn() : agreement.reportValidity());

    const privacy = place(document.createElement('label'), design.privacyFrame);
    const agreement = document.createElement('input');
    Object.assign(agreement, { type: 'checkbox', required: true, checked: design.privacyChecked });
    privacy.append(agreement, ` 已阅读并同意${design.userAgreementName}${design.privacyPolicyName}`);
    privacy.style.fontSize = `${design.privacyFontSize}px`;

    const close = place(document.createElement('button'), [8, design.statusBarHeight + 8, 44, 44]);
    close.ariaLabel = '关闭';
    close.textContent = '✕';
    close.onclick = () => closePage({ outcome: 'cancelled' });

    page.append(close, number, button, privacy);
    document.body.append(page);
    page.showModal();
    // `showModal` moves the focus to a control in the dialog; this takes it away again.
    document.activeElement.blur();
  }

  async function logIn() {
    const { token, failureCode } = (await ask('/phone/token')).data;
    // The user may have closed the page while the token was on its way, and then the answer is
    // dropped.
    closePage?.(failureCode ? { outcome: 'failed', code: failureCode } : { outcome: 'token', token });
  }

  // Drops the alpha byte and pads the rest to six digits: 0xFF0000FF gives "ff" and then
  // "#0000ff".
  const color = (argb) => `#${(argb & 0xffffff).toString(16).padStart(6, '0')}`;
  const addressOf = (base64) => `data:image/png;base64,${base64}`;
  const backgroundOf = (base64, argb) =>
    base64 ? `url(${addressOf(base64)}) center / 100% 100%` : color(argb);

  function picture(base64) {
    if (!base64) return undefined;
    const image = new Image();
    image.src = addressOf(base64);
    return image;
  }

  // Replaces the element's whole inline style, so it has to run before any other styling.
  function place(element, [left, top, width, height]) {
    element.style.cssText = `position:absolute;left:${left}px;top:${top}px;width:${width}px;height:${height}px;`;
    return element;
  }
})();
