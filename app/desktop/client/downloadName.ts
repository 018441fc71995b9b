/** The name under which a file is offered for saving: the one that the server gives it, else the last part of its address. */
export function downloadName(address: string, disposition: string | null = null): string {
  const header = disposition ?? '';
  const [, encoded] = /filename\*=UTF-8''([^;]+)/i.exec(header) ?? [];
  if (encoded) return decoded(encoded);
  // in ASCII only: the encoding of other letters is unknown
  const [, quoted, bare] = /filename=(?:"([ !#-~]+)"|([!#-:<-~]+)(?:;|$))/i.exec(header) ?? [];
  return quoted ?? bare ?? decoded(address.replace(/[?#].*$/, '').replace(/^.*\//, ''));
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
