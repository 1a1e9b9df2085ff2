/**
 * The platform's own web pages load this first, from `/kelvaro_page.js` on their own host. A frame is nearly
 * closed to the app around it. So the page reports what the app shows about it, and requests what only the
 * app can do. Outside the app the script does nothing.
 */
(() => {
  if (parent === window) return;

  const call = (name, ...args) =>
    new Promise((answer) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = ({ data }) => answer(data);
      parent.postMessage({ name, args }, '*', [port2]);
    });
  /** The name is part of the interface for the pages. */
  window.callKelvaro = call;

  // Title and state of the page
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

  // Navigation
  let isOwnStep = false;
  for (const name of ['back', 'forward', 'go']) {
    const step = history[name].bind(history);
    history[name] = (...by) => {
      isOwnStep = true;
      step(...by);
      // There may be no page to go to.
      setTimeout(() => {
        isOwnStep = false;
      }, 300);
    };
  }
  let mayLeave = false;
  /** Reports where the page is going, and waits for permission if that is needed. */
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
  /** The form being submitted. A form that was held back has to be submitted again. */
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
      // The browser's Back button belongs to the app, which closes the web page.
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
    else location.href = url.href; // The browser decides whether the tap still allows it.
    return null;
  };
  window.addEventListener('click', (event) => {
    const link = event.target.closest?.('a[href]');
    if (!link || event.defaultPrevented) return;
    if (link.target === '_top' || link.target === '_parent') link.target = '_self'; // the app stays open
    if (link.target && link.target !== '_self') {
      event.preventDefault();
      window.open(link.href);
    } else if (
      !window.navigation &&
      !link.hasAttribute('download') &&
      link.href.split('#')[0] !== location.href.split('#')[0]
    ) {
      leaveByLink(event, link.href); // without `navigation`, links are the only steps that can be stopped
    }
  });

  // Devices: after the user agrees, the app adds a frame of the same origin that may use them
  const borrow = async (...rights) => {
    const name = await call('borrow', ...rights);
    const lent = name && parent.frames[name];
    if (!lent) throw new DOMException('Permission denied', 'NotAllowedError');
    return lent;
  };
  const { mediaDevices, geolocation } = navigator;
  if (mediaDevices) {
    const getUserMedia = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (wanted) => {
      const rights = [wanted?.video && 'camera', wanted?.audio && 'microphone'].filter(Boolean);
      if (!rights.length) return getUserMedia(wanted);
      const lent = await borrow(...rights);
      const tracks = (await lent.navigator.mediaDevices.getUserMedia(wanted)).getTracks();
      // The devices stop when the app removes the frame, but the browser does not report that.
      lent.addEventListener('pagehide', () => {
        for (const track of tracks.filter(({ readyState }) => readyState === 'live')) {
          track.stop();
          track.dispatchEvent(new Event('ended'));
        }
      });
      return new MediaStream(tracks);
    };
  }
  const watches = new Map();
  const locate = (method, found, failed, options) => {
    const id = watches.size + 1;
    watches.set(id, () => {});
    borrow('location').then(
      ({ navigator: { geolocation: lent } }) => {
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

  // Files: a tap on a file field first asks the app, then opens the field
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
    // Browsers open a file picker only shortly after a tap. After a long wait the next tap opens it.
    if (allowed && navigator.userActivation?.isActive !== false) field.click();
  };
  document.addEventListener('click', guardFiles, true);

  // The app's theme becomes the page's preferred colour scheme; Safari only learns it from the answer to
  // "hello"
  const prefersDark = matchMedia('(prefers-color-scheme: dark)');
  const applyTheme = (theme = prefersDark.matches ? 'dark' : 'light') => {
    window.__KELVARO_THEME__ = theme;
    document.documentElement.dataset.theme = theme;
    document.documentElement.style.colorScheme = theme;
    window.dispatchEvent(new CustomEvent('kelvaro-theme-change', { detail: { theme } }));
  };
  applyTheme();
  prefersDark.addEventListener('change', () => applyTheme());

  // Videos play inline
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
