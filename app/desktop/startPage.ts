// The start-up script of the main window and of message windows.

import { App } from './App.ts';
import { namespace, startShellPage } from './shellPage.ts';

void startShellPage().then((setup) => {
  const app = new App(setup);
  // by this name the client detects that it runs in the desktop program
  namespace().desktop = { app };
  return app.load();
});
