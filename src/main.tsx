import { configure } from 'mobx';
import { createRoot } from 'react-dom/client';
import { RootApp } from './app/root_app';
import { startApp } from './app/start/start_app';
import './style.css';

// Models also write after an await.
configure({ enforceActions: 'never' });

createRoot(document.getElementById('root')!).render(<RootApp />);
void startApp();
