/*
 * Renders one button and nothing else, so its start costs little more than React itself.
 */
import { createRoot } from 'react-dom/client';

createRoot(document.getElementById('root')!).render(<button type="button">登录</button>);
