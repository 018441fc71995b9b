/** What a mail link fills in: "to", "cc", "subject" and whatever else it names. It has no prototype. */
export type ComposeTemplate = Record<string, string>;

const SCHEME = 'mailto:';

export const MailtoParser = {
  /** The fields of a "mailto:" address, or false for any other text. */
  parse(text: string): ComposeTemplate | false {
    if (!text.startsWith(SCHEME) || text.length === SCHEME.length) return false;
    const template: ComposeTemplate = Object.create(null);
    const query = text.indexOf('?');
    const to = text.slice(SCHEME.length, query < 0 ? undefined : query);
    if (to !== '') template.to = to;

    // in markup that was never decoded, the ampersand is still written as an entity
    const parameters = query < 0 ? [] : text.slice(query + 1).split(/&amp;|&/);
    for (const parameter of parameters) {
      const equals = parameter.indexOf('=');
      if (equals < 0) continue;
      const name = parameter.slice(0, equals);
      const value = parameter.slice(equals + 1);
      template[name] = name === 'to' && template.to ? `${template.to}, ${value}` : value;
    }
    for (const name of Object.keys(template)) template[name] = decoded(template[name]);
    return template;
  },
};

function decoded(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}
