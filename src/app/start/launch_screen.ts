import { prefersReducedMotion } from '@/ui_kit/theme/motion_preference';

/** The launch screen is part of the HTML, so that it shows before any script has run. */
const launchScreen = () => document.getElementById('launch');

export const removeLaunchScreen = () => launchScreen()?.remove();

/** Fades out the launch screen with its logo growing. */
export function leaveLaunchScreen() {
  const launch = launchScreen();
  if (!launch?.animate || prefersReducedMotion()) {
    launch?.remove();
    return;
  }
  const duration = 520;
  const easing = 'cubic-bezier(0.645, 0.045, 0.355, 1)';
  const [ground, logo] = launch.children;
  logo?.animate([{}, { transform: 'scale(1.16)' }], { duration, easing, fill: 'forwards' });
  logo?.animate([{}, { opacity: 0 }], {
    duration: duration * 0.55,
    easing: 'cubic-bezier(0.42, 0, 1, 1)',
    fill: 'forwards',
  });
  const fade = ground?.animate([{}, { opacity: 0 }], { duration, easing, fill: 'forwards' });
  if (fade) fade.onfinish = removeLaunchScreen;
}
