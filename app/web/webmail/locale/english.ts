// For tests and pages that bring no table: import it before any module that translates while it loads.
import './namespace.ts';
import '../translations/en.js';
