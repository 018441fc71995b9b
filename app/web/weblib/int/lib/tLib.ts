// The script that a page names in its head. It requests the rest of the library while the page is parsed.

import { _t_init } from './start/startUp.ts';
import { defineLibrary } from './start/state.ts';

defineLibrary();
_t_init();
