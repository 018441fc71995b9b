import './styles/client.css';
import { createMainView } from './frame/application/PlainView.ts';
import { startClient } from './frame/application/start.ts';
import { mailFolders } from './mail/bare/mailFolders.ts';
import { modules } from './modules.ts';

// The one place that knows everybody: lower layers get from here what they need of upper ones.
void startClient({
  modules,
  createMainView,
  createFolders: () => mailFolders,
});
