/** HTML that may go into the page as it stands. Only the sanitizer makes it; everything else is text. */
export class SafeHtml {
  constructor(readonly html: string) {}

  toString(): string {
    return this.html;
  }
}
