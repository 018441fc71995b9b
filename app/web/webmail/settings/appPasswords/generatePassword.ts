const CHARACTERS = 'abcdefghijklmnopqrstuvwxyz!@#$%^&*()-+<>ABCDEFGHIJKLMNOP0123456789';
const LENGTH = 16;
/** Bytes from here on would make the first characters more likely than the rest. */
const FAIR_BYTES = 256 - (256 % CHARACTERS.length);

export function generatePassword(): string {
  let password = '';
  while (password.length < LENGTH) {
    for (const byte of crypto.getRandomValues(new Uint8Array(LENGTH))) {
      if (byte < FAIR_BYTES) password += CHARACTERS[byte % CHARACTERS.length];
    }
  }
  return password.slice(0, LENGTH);
}
