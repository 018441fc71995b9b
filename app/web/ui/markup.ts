/** HTML that is safe to put into the page. Only the sanitizer makes it; everything else is text. */
export class SafeHtml {
  constructor(readonly html: string) {}

  toString(): string {
    return this.html;
  }
}
