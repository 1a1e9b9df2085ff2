import './platform/missing_features';
import { configure } from 'mobx';
import { createRoot } from 'react-dom/client';
import { RootApp } from './app/root_app';
import { startApp } from './app/start/start_app';
import { makeRoomForKeyboard } from './platform/keyboard';
import './style.css';

// Models also write after an await.
configure({ enforceActions: 'never' });

makeRoomForKeyboard();
createRoot(document.getElementById('root')!).render(<RootApp />);
void startApp();
