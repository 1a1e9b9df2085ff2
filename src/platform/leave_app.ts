/** Closes the app. A browser closes only windows that a script has opened; there the page is left instead. */
export function leaveApp() {
  window.close();
  location.replace('about:blank');
}
