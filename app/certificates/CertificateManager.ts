import type { Config } from '../Config.ts';
import type { CertificateRecord } from '../channels.ts';
import type { Logger } from '../Logger.ts';
import { CertificateParser } from './CertificateParser.ts';

export interface CertificateParts {
  config: Config;
  logger: Logger;
  /** Puts the question to the user. */
  ask(certificate: CertificateRecord): Promise<boolean>;
  onRejectedCertificate(rejected: { url: string; certificate?: CertificateRecord }): void;
}

/** Fingerprints by host and port. */
const ACCEPTED = 'acceptedCertificates';

/** Decides about server certificates that no authority vouches for. */
export class CertificateManager {
  readonly #parts: CertificateParts;
  /** All requests that wait share one question. */
  readonly #questions = new Map<string, Promise<boolean>>();
  /** Otherwise every poll would ask again. */
  readonly #refused = new Set<string>();

  constructor(parts: CertificateParts) {
    this.#parts = parts;
  }

  /** `reason` is why the certificate isn't trusted by itself. */
  async isAccepted(server: URL, pem: string, reason: string): Promise<boolean> {
    const { logger, onRejectedCertificate } = this.#parts;
    const url = server.origin;
    const certificate = CertificateParser.fromPemCertificate(server, pem, reason) ?? undefined;
    if (certificate && this.#accepted[certificate.host] === certificate.fingerprint) return true;
    const isAccepted = certificate !== undefined && (await this.#decide(url, certificate));
    logger.log(
      `Request to ${url} ${isAccepted ? 'continue, certificate is accepted' : 'stopped, certificate is NOT accepted'}`,
    );
    if (!isAccepted) onRejectedCertificate({ url, certificate });
    return isAccepted;
  }

  /** The user tries again by hand, and is asked again. */
  forgetRefusals(): void {
    this.#refused.clear();
  }

  get #accepted(): Record<string, unknown> {
    return { ...Object(this.#parts.config.get(ACCEPTED)) };
  }

  async #decide(url: string, certificate: CertificateRecord): Promise<boolean> {
    const key = `${certificate.host} ${certificate.fingerprint}`;
    if (this.#refused.has(key)) return false;
    this.#parts.logger.log(`Request to ${url} paused, waiting for user desicion`);
    const question = this.#questions.get(key) ?? this.#ask(key, certificate);
    this.#questions.set(key, question);
    return question;
  }

  async #ask(key: string, certificate: CertificateRecord): Promise<boolean> {
    const { ask, config } = this.#parts;
    try {
      const isAccepted = await ask(certificate);
      if (isAccepted) config.set(ACCEPTED, { ...this.#accepted, [certificate.host]: certificate.fingerprint });
      else this.#refused.add(key);
      return isAccepted;
    } finally {
      this.#questions.delete(key);
    }
  }
}
