import { windowMode } from '../../frame/start/windowMode.ts';

const CHARACTERS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'" };

/** Small operations on nodes of messages. */
export const htmlHelper = {
  /** Resolves what was encoded once too often: in attributes, and in the text of a node without children. */
  decodeNode(node: Node | null | undefined): void {
    if (!node) return;
    if (node instanceof Element) {
      for (const name of node.getAttributeNames()) {
        if (name === 'class' || name === 'style') continue;
        const value = node.getAttribute(name) ?? '';
        const decoded = decode(value);
        if (decoded !== value) node.setAttribute(name, decoded);
      }
    }
    if (!node.hasChildNodes() && node.textContent) node.textContent = decode(node.textContent);
  },

  isInDesktopEnvironment(): boolean {
    return windowMode.isDesktop;
  },

  /** Whether the node lies inside an element of that name. */
  isDescendantofType(node: Node, name: string): boolean {
    return Boolean(node.parentElement?.closest(CSS.escape(name)));
  },
};

function decode(text: string): string {
  return text.includes('&')
    ? text.replace(/&(amp|lt|gt|quot|#39);/g, (entity, name) => CHARACTERS[name] ?? entity)
    : text;
}
