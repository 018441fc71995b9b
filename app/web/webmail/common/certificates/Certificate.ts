/*
 * Turns a certificate record, in which any field may be missing, into an object with fixed fields.
 * Missing texts become empty strings and the dates are parsed once, so that the checks of address
 * and time work on ready values. The server's own verdict is carried along unchanged.
 */
import type * as api from '../../api/catalogue/types.ts';
import { getServerDate } from '../../frame/start/clock.ts';
import { parseDate } from '../../locale/parseDate.ts';

/** A certificate of the user's store, of a signature or of a contact. Its texts are plain; a missing one is empty. */
export class Certificate {
  readonly id: string;
  readonly subjectCommonName: string;
  readonly emailAddresses: readonly string[];
  readonly issuerName: string;
  readonly validFrom: Date | undefined;
  readonly validTo: Date | undefined;
  readonly serial: string;
  readonly validity: api.Certificate['validity'];

  constructor({ id, issuer, serial, subject, validFrom, validity, validTo }: api.Certificate = {}) {
    this.id = id ?? '';
    this.subjectCommonName = subject?.commonName?.trim() ?? '';
    this.emailAddresses = subject?.emailAddresses ?? [];
    this.issuerName = issuer?.commonName?.trim() ?? '';
    this.validFrom = parseDate(validFrom, 'iso');
    this.validTo = parseDate(validTo, 'iso');
    this.serial = serial?.trim() ?? '';
    this.validity = validity;
  }

  get firstAddress(): string {
    return this.emailAddresses[0]?.trim() ?? '';
  }

  isFor(address = ''): boolean {
    return this.emailAddresses.some((own) => own.toLowerCase() === address.toLowerCase());
  }

  /**
   * Both limits still count as valid, and without one of its dates a certificate never is. The
   * server's verdict in `validity` plays no part.
   */
  isValidNow(): boolean {
    const now = getServerDate();
    return this.validFrom !== undefined && this.validTo !== undefined && this.validFrom <= now && now <= this.validTo;
  }
}
