/**
 * A dotted version, for plug-ins that compare the product's with the one they need. It goes number by number: 9.10 is
 * later than 9.2, and 9.2 the same as 9.2.0.
 */
export class Version {
  readonly version: string;

  constructor(version: string) {
    this.version = version;
  }

  /** -1 when this one is earlier, 1 when it is later, else 0. */
  compareTo(other: Version | string): number {
    const [own, others] = [numbersOf(this), numbersOf(other)];
    for (let n = 0; n < Math.max(own.length, others.length); n++) {
      const difference = (own[n] ?? 0) - (others[n] ?? 0);
      if (difference !== 0) return Math.sign(difference);
    }
    return 0;
  }

  isLessThan(other: Version | string): boolean {
    return this.compareTo(other) < 0;
  }

  isGreaterThan(other: Version | string): boolean {
    return this.compareTo(other) > 0;
  }

  equals(other: Version | string): boolean {
    return this.compareTo(other) === 0;
  }

  toString(): string {
    return this.version;
  }
}

const numbersOf = (version: Version | string) =>
  String(version)
    .split('.')
    .map((part) => Number.parseInt(part, 10) || 0);
