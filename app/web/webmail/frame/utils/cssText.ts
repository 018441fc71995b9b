/** Single quotes, so that a double-quoted attribute takes the text as it is. */
export function cssString(content: string): string {
  return `'${content.replace(/[\0-\x1f"'\\<>\x7f]/g, hexEscape)}'`;
}

export function cssUrl(address: string): string {
  return `url(${cssString(address)})`;
}

export function hexEscape(characters: string): string {
  return Array.from(characters, (character) => `\\${character.charCodeAt(0).toString(16)} `).join('');
}
