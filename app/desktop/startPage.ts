// The start-up script of the main window and of message windows.
import { namespace, startShellPage } from './shellPage.ts';
import { App } from './App.ts';

void startShellPage().then((setup) => {
  const app = new App(setup);
  // by this name the client knows that it runs in the desktop program
  namespace().desktop = { app };
  return app.load();
});
