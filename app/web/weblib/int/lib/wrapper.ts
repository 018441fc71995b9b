// All of the library but its start, with the framework inside. `tLib.js` requests it, and has run before it.
import '../../../webmail/styles/client.css';
import { lib } from './namespace.ts';
import * as operations from './wrapper/operations.ts';
import './wrapper/widgets.css';

Object.assign(lib, operations);
