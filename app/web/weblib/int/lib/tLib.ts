// The widget library: an older, published interface (`dedov.lib.t_…`) on top of `ui`, for the server's other pages; the
// client doesn't use it. This script runs in a page's head and writes `wrapper.js` into the page, which holds all the
// rest. Each script publishes its `operations.ts`, and they share state through `dedov.lib` only. A widget holds one
// `ui` component, configured through its class's mapping and defaults tables. Pages derive widgets with plain
// functions, so widget classes have no constructors and no field initialisers (`wrapper/BaseComponent.ts`). Dialogs and
// screens are definitions (`app/web/admin/`), each a file that imports types only and is fetched on first use by
// `t_ui.t_showDialog`.

import { _t_init } from './start/startUp.ts';
import { defineLibrary } from './start/state.ts';

defineLibrary();
_t_init();
