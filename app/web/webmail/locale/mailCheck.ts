// What the fields of forms accept as an address. It is stricter than what a mail may hold in its headers.

const local = /^[\w!=+&'?^{}~-]+$/;
const label = /^[\w-]+$/;

/** One address and nothing else; a single label is enough as its domain. */
export function isShortMail(text: string): boolean {
  const at = text.indexOf('@');
  const name = text.slice(0, Math.max(at, 0));
  const domain = text.slice(at + 1);
  return (
    name.length <= 127 &&
    domain.length <= 67 &&
    name.split('.').every((part) => local.test(part)) &&
    domain.split('.').every((part) => label.test(part))
  );
}

/** Addresses between commas or semicolons; each domain has a dot. */
export function isShortMailList(text: string): boolean {
  return (
    text === text.trim() &&
    text.split(/[,;]/).every((part) => {
      const address = part.trim();
      return isShortMail(address) && address.includes('.', address.indexOf('@'));
    })
  );
}
