/** Closes the app. Browsers only close windows opened by a script; in others the app goes to a blank page. */
export function leaveApp() {
  window.close();
  location.replace('about:blank');
}
