const hashMod = 6999999999991701n;

/** A number that changes when the value changes, small enough to be kept among the settings. */
export function fingerprint(value: unknown): number {
  switch (typeof value) {
    case 'string': {
      let hash = 0n;
      for (let i = 0; i < value.length; i++) hash = (hash * 7n + BigInt(value.charCodeAt(i))) % hashMod;
      return Number(hash);
    }
    case 'boolean':
      return value ? 2 : 1;
    case 'number':
      return value % 1013;
    case 'object': {
      let hash = 0n;
      for (const [name, member] of Object.entries(value ?? {})) {
        if (typeof member === 'function') continue;
        hash = (hash * 13n + BigInt(fingerprint(name)) * 3n + wholeFingerprint(member)) % hashMod;
      }
      return Number(hash);
    }
    default:
      return 0;
  }
}

/** Beside large numbers fractions would get lost, so they are hashed as texts. */
function wholeFingerprint(value: unknown): bigint {
  const print = fingerprint(value);
  return BigInt(Number.isInteger(print) ? print : fingerprint(String(value)));
}
