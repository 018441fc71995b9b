export interface SignatureImage {
  /** The server's path of the stored image; of one just uploaded, the upload's id. */
  id: string;
  /** The address at which the client shows it. */
  url: string;
  /** In the signature as the server stores it, this replaces the picture's address. */
  contentId?: string;
  /** Uploaded, but not yet part of the stored signature. */
  isNew?: boolean;
}

export function signatureImage(image: { id?: string; url?: string }, pathOf: (url: string) => string): SignatureImage {
  const id = image.id ?? '';
  return { ...image, id, url: pathOf(image.url ?? ''), contentId: id.slice(id.lastIndexOf('/') + 1) };
}

/** The stored signature with the addresses at which its images can be shown. */
export function displayForm(signature: string, images: readonly SignatureImage[]): string {
  return images.reduce((html, { contentId, url }) => replace(html, contentId, url), signature.trim());
}

export function storedForm(signature: string, images: readonly SignatureImage[]): string {
  return images.reduce((html, { contentId, url }) => replace(html, url, contentId), signature);
}

function replace(html: string, what: string | undefined, by: string | undefined): string {
  return what && by ? html.replaceAll(what, () => by) : html;
}
