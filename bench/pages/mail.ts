/*
 * Gives the page a `show` function that sends one HTML part through the filter and puts the result
 * into a single mounted view, which the next call fills again.
 */
import '../../app/web/webmail/styles/client.css';
import { displayableBody } from '../../app/web/webmail/common/html/displayableBody.ts';
import { HTMLFilter } from '../../app/web/webmail/common/html/HTMLFilter.ts';
import { MessageBody } from '../../app/web/webmail/mail/reading/MessageBody.ts';

const view = new MessageBody();
view.el.style.cssText = 'height:100vh;--side:24px;--pane-width:100vw';
view.mount(document.body);

/** Shows a mail as the reading view does. */
function show(content: string, showExternal = false): void {
  const body = displayableBody(
    { parts: [{ contentType: 'ctTextHtml', content }], showExternal },
    new HTMLFilter(),
    false,
  );
  // Without a displayable body, both arguments are undefined.
  view.setText(body?.html, body?.css);
}

Object.assign(window, { show });
