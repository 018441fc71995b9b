/*
 * Puts one bare container on the page and does nothing else.
 */
import { Container } from '../../app/web/ui/Container.ts';

new Container().mount(document.body);
