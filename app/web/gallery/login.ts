/*
 * Dresses the login page by its address and shows the error only for `?reason=failure`.
 */
import '../webmail/styles/client.css';
import '../webmail/styles/login.css';
import { dress } from './dress.ts';

const address = new URL(location.href);
dress(address);
document.getElementById('error-message')?.toggleAttribute('hidden', address.searchParams.get('reason') !== 'failure');
