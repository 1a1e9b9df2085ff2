/**
 * The platform's own web pages load this before anything else, from `/kelvaro_page.js` on their own host. A
 * frame hides nearly everything from the app around it, so the page tells what the app shows of it, and asks for
 * what only the app can give. Outside the app it does nothing.
 */
(() => {
  if (parent === window) return;

  const call = (name, ...args) =>
    new Promise((answer) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = ({ data }) => answer(data);
      parent.postMessage({ name, args }, '*', [port2]);
    });
  /** By this name, and no other, pages call the app. */
  window.callKelvaro = call;

  // What the app shows of the page
  const [visit] = performance.getEntriesByType('navigation');
  const describe = () => ({
    address: location.href,
    title: document.title,
    status: visit?.responseStatus ?? 0,
  });
  let asksBeforeLeaving = false;
  call('hello', describe()).then((answer) => {
    asksBeforeLeaving = answer?.asksBeforeLeaving === true;
    if (answer?.theme) applyTheme(answer.theme);
  });
  const update = () => call('page', describe());
  document.addEventListener('DOMContentLoaded', () => {
    update();
    new MutationObserver(update).observe(document.head, {
      childList: true,
      characterData: true,
      subtree: true,
    });
  });

  // Where it goes
  let isOwnStep = false;
  for (const name of ['back', 'forward', 'go']) {
    const step = history[name].bind(history);
    history[name] = (...by) => {
      isOwnStep = true;
      step(...by);
      // There may have been nowhere to go.
      setTimeout(() => {
        isOwnStep = false;
      }, 300);
    };
  }
  let mayLeave = false;
  /** Tells where the page goes on to, and waits for a yes where one is needed. */
  const leave = (event, address, goOn) => {
    const leaving = call('leave', address);
    if (!asksBeforeLeaving || !event.cancelable) return;
    event.preventDefault();
    leaving.then((may) => {
      mayLeave = may === true;
      if (mayLeave) goOn();
    });
  };
  const leaveByLink = (event, address) =>
    leave(event, address, () => {
      location.href = address;
    });
  /** The form that the page sends just now, for a form that is held back must be sent again. */
  let submission;
  const leaveByForm = (event, address) => {
    const { target, submitter } = submission ?? {};
    leave(event, address, () => target?.requestSubmit(submitter));
  };
  window.addEventListener('submit', (event) => {
    if (event.defaultPrevented) return;
    submission = event;
    const { target, submitter } = event;
    if (!window.navigation && !mayLeave) leaveByForm(event, submitter?.formAction || target.action);
  });
  window.navigation?.addEventListener('navigate', (event) => {
    const { destination, navigationType, downloadRequest, formData } = event;
    if (navigationType === 'traverse') {
      // The user's Back belongs to the app; it closes all pages at once.
      if (!isOwnStep) call('back');
      isOwnStep = false;
    } else if (destination.sameDocument) setTimeout(update);
    else if (downloadRequest == null && !mayLeave) {
      if (formData) leaveByForm(event, destination.url);
      else leaveByLink(event, destination.url);
    }
  });
  window.open = (address) => {
    if (!address) return null;
    const url = new URL(address, document.baseURI);
    if (/^https?:$/.test(url.protocol)) call('open', url.href);
    else location.href = url.href; // the browser knows whether a touch allows it
    return null;
  };
  window.addEventListener('click', (event) => {
    const link = event.target.closest?.('a[href]');
    if (!link || event.defaultPrevented) return;
    if (link.target === '_top' || link.target === '_parent') link.target = '_self'; // the app stays where it is
    if (link.target && link.target !== '_self') {
      event.preventDefault();
      window.open(link.href);
    } else if (
      !window.navigation &&
      !link.hasAttribute('download') &&
      link.href.split('#')[0] !== location.href.split('#')[0]
    ) {
      leaveByLink(event, link.href); // the only step that a page can see ahead where the browser has no `navigation`
    }
  });

  // Devices: after the user's yes the app puts a frame of this page's origin beside it that may use them
  const borrow = async (...rights) => {
    const name = await call('borrow', ...rights);
    const lent = name && parent.frames[name];
    if (!lent) throw new DOMException('Permission denied', 'NotAllowedError');
    return lent.navigator;
  };
  const { mediaDevices, geolocation } = navigator;
  if (mediaDevices) {
    const getUserMedia = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (wanted) => {
      const rights = [wanted?.video && 'camera', wanted?.audio && 'microphone'].filter(Boolean);
      if (!rights.length) return getUserMedia(wanted);
      const stream = await (await borrow(...rights)).mediaDevices.getUserMedia(wanted);
      return new MediaStream(stream.getTracks());
    };
  }
  const watches = new Map();
  const locate = (method, found, failed, options) => {
    const id = watches.size + 1;
    watches.set(id, () => {});
    borrow('location').then(
      ({ geolocation: lent }) => {
        const watch = watches.has(id) && lent[method](found, failed, options);
        if (watch) watches.set(id, () => lent.clearWatch(watch));
      },
      ({ message }) => failed?.({ code: 1, PERMISSION_DENIED: 1, message }),
    );
    return id;
  };
  geolocation.getCurrentPosition = (...args) => void locate('getCurrentPosition', ...args);
  geolocation.watchPosition = (...args) => locate('watchPosition', ...args);
  geolocation.clearWatch = (id) => {
    watches.get(id)?.();
    watches.set(id, () => {});
  };

  // Files: a tap on a field for them asks the app first, then it opens as if tapped again
  let mayOpenFiles = false;
  const guardFiles = async (event) => {
    const field = event.target.closest?.('input[type=file]');
    if (!field) return;
    if (mayOpenFiles) {
      mayOpenFiles = false;
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
    const { allowed } = await call('kelvaro_file_request');
    mayOpenFiles = allowed;
    // A browser opens files only shortly after a tap. When the question took longer, the next tap does it.
    if (allowed && navigator.userActivation?.isActive !== false) field.click();
  };
  document.addEventListener('click', guardFiles, true);

  // The theme of the app reaches the page as the scheme that it should prefer; in Safari only by the answer to "hello"
  const prefersDark = matchMedia('(prefers-color-scheme: dark)');
  const applyTheme = (theme = prefersDark.matches ? 'dark' : 'light') => {
    window.__KELVARO_THEME__ = theme;
    document.documentElement.dataset.theme = theme;
    document.documentElement.style.colorScheme = theme;
    window.dispatchEvent(new CustomEvent('kelvaro-theme-change', { detail: { theme } }));
  };
  applyTheme();
  prefersDark.addEventListener('change', () => applyTheme());

  // Films play where they stand
  const playInline = (video) => {
    for (const name of ['playsinline', 'webkit-playsinline', 'x5-playsinline'])
      video.setAttribute(name, 'true');
    video.setAttribute('x-webkit-airplay', 'allow');
    video.setAttribute('controlsList', 'nodownload');
  };
  new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      if (node instanceof HTMLVideoElement) playInline(node);
      else if (node instanceof Element) node.querySelectorAll('video').forEach(playInline);
    }
  }).observe(document.documentElement, { childList: true, subtree: true });
})();
