/*
 * Runs the manager against a real config file in a temporary folder, with a mocked question that
 * answers no unless told otherwise. The number of questions matters as much as the answers.
 */
import { join } from 'node:path';
import { rootCertificates } from 'node:tls';
import { expect, test, vi } from 'vitest';
import { Config } from '../Config.ts';
import { Logger } from '../Logger.ts';
import { temporaryFolder } from '../testShell.ts';
import { CertificateManager } from './CertificateManager.ts';

test('one question serves all requests; a yes holds for that host, port and certificate, also after a restart', async () => {
  const folder = temporaryFolder();
  const logger = new Logger(folder);
  logger.enableConsoleOutput(false);
  const ask = vi.fn(async () => false);
  const parts = {
    logger,
    ask,
    config: new Config(join(folder, 'config.json'), logger),
    onRejectedCertificate: vi.fn(),
  };
  let manager = new CertificateManager(parts);
  const [known, other] = rootCertificates;
  const check = (server: string, pem: string) => manager.isAccepted(new URL(server), pem, 'CERT_HAS_EXPIRED');

  expect([await check('https://a', known), await check('https://a', known), await check('https://a', 'junk')]).toEqual([
    false,
    false,
    false,
  ]);
  // The second request meets the remembered refusal, and "junk" can't be parsed, so it is refused
  // without a question.
  expect(ask).toHaveBeenCalledOnce();
  manager.forgetRefusals();
  ask.mockResolvedValueOnce(true);
  expect(await Promise.all([check('https://a', known), check('https://a', known)])).toEqual([true, true]);

  // A new manager has no refusals or open questions of its own; a yes can only come from the
  // config.
  manager = new CertificateManager(parts);
  const later = [
    await check('https://a', known),
    await check('https://a:8443', known),
    await check('https://a', other),
  ];
  // Four questions: the first no, the shared yes, then one each for the other port and the other
  // certificate.
  expect([later, ask.mock.calls.length]).toEqual([[true, false, false], 4]);
});
