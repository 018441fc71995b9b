/*
 * Runs a fresh settings manager against a fake server and follows values from the start record
 * into the tree, out to the server and back. The server's requests show what was sent, and a list
 * collects the errors that reached the general display. Signature tests also cover the two forms
 * of an image address: a short name where it is stored, a full address where it is shown. Handlers
 * must be registered before the load or save that needs them, while calls without one stay open
 * until a test fails them by hand.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { makeApi } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { appInterface } from './AppInterface.ts';
import { setConstants } from './constants.ts';
import { SettingsManager } from './SettingsManager.ts';
import type { StartRecord } from './startRecord.ts';

let server: FakeServer;
let settings: SettingsManager;
/** The errors that the general display has shown. */
let shown: unknown[];

/**
 * The record's own webmail values come last and win over the defaults here. A webmail branch is
 * thus present each time, without which the manager would ignore the whole record. The `/shell`
 * prefix makes addresses that went through the host's hook recognizable.
 */
function start(record: StartRecord = {}): void {
  settings.start({
    hooks: { ...appInterface, getInlineAttachmentPath: (url) => `/shell${url}` },
    record: { ...record, settings: { webmail: { lang: 'en', im: { enabled: true }, ...record.settings?.webmail } } },
  });
}

/** Waits for the one outcome of a load or save. */
function outcome(
  run: (callback: { success(...values: unknown[]): void; failure(...reasons: unknown[]): void }) => void,
) {
  // A promise settles once, so a second callback would go unnoticed here. Tests that count calls
  // use a mock function instead.
  return new Promise<unknown[]>((resolve) =>
    run({
      success: (...values) => resolve(['success', ...values]),
      failure: (...reasons) => resolve(['failure', ...reasons]),
    }),
  );
}

const sent = (method: string) =>
  server.requests.filter((request) => request.method === method).map(({ call }) => call.params);

beforeEach(() => {
  server = new FakeServer();
  const api = makeApi({ http: server });
  shown = [];
  api.connection.hooks.serverErrors = (errors) => shown.push(errors);
  settings = new SettingsManager(api.Session);
});

describe('the tree', () => {
  test('is read and written by keys', () => {
    start();
    expect([settings.get('webmail.im.enabled'), settings.get('webmail.im.filter'), settings.get('a.b')]).toEqual([
      true,
      null,
      null,
    ]);
    // Neither a property of a string nor one inherited from Object counts as a setting.
    expect([settings.get('webmail.lang.length'), settings.get('webmail.constructor')]).toEqual([null, null]);
    settings.set('webmail.remainder', { isSet: true });
    // Writing below an existing branch keeps its other keys, so `isSet` survives.
    settings.set('webmail.remainder.minutesBeforeStart', 15);
    expect(settings.get('webmail.remainder')).toEqual({ isSet: true, minutesBeforeStart: 15 });
  });

  test('is there whatever the server leaves out', () => {
    // Parsed from JSON because the types don't allow these nulls, though a server may write them.
    start(JSON.parse('{ "userDetails": null, "signatureImageList": null, "outOfOffice": null }'));
    expect([settings.get('webmail.lang'), settings.get('userDetails.replyToAddress')]).toEqual(['en', null]);
  });

  test('is the only holder of the addresses that the user can change', () => {
    const userDetails = { loginName: 'ann', preferredAddress: 'a@x.org', replyToAddress: 'b@x.org' };
    start({ userDetails });
    expect(settings.get('userDetails')).toEqual({ preferredAddress: 'a@x.org', replyToAddress: 'b@x.org' });
    // The start deletes both addresses from the record's own object, which the constants share. A
    // later change in the tree therefore can't leave an outdated copy there.
    expect(userDetails).toEqual({ loginName: 'ann' });
  });

  test("passes on to a new window as it is, with what isn't saved yet", () => {
    start();
    settings.set('webmail.lang', 'cs');
    const other = new SettingsManager(makeApi({ http: server }).Session);
    // Stringifying the manager gives its whole tree, and that tree replaces the record, so the
    // unsaved language arrives.
    other.start({
      hooks: appInterface,
      parentSettings: JSON.stringify(settings),
      record: { settings: { webmail: {} } },
    });
    expect(other.get('webmail.lang')).toBe('cs');
  });

  test('offers chat when server and user agree', () => {
    start();
    setConstants({ constants: { IS_INSTANT_MESSAGING_ENABLED: true } }, 'newer');
    expect(settings.isIMEnabled()).toBe(true);
    settings.set('webmail.im.enabled', false);
    expect(settings.isIMEnabled()).toBe(false);
  });
});

describe('loading', () => {
  test('asks each method once and gives the values in the order of the keys', async () => {
    start();
    server
      .on('Session.getSettings', () => ({ settings: { webmail: { im: { soundEnabled: false } } } }))
      .on('Session.getOutOfOffice', () => ({ settings: { isEnabled: true } }))
      .on('Session.whoAmI', () => ({ userDetails: { replyToAddress: 'r@x.org', fullName: 'Ann' } }));
    // Two webmail keys share one query, and `own` belongs to no server method, so five keys make
    // three requests. `webmail.im.enabled` stays true although the answer lacks it, because the
    // answer is merged into the branch.
    const keys = ['userDetails.replyToAddress', 'webmail.im.enabled', 'outOfOffice', 'webmail.im.soundEnabled', 'own'];
    expect(await outcome((callback) => settings.load(keys, callback))).toEqual([
      'success',
      'r@x.org',
      true,
      { isEnabled: true },
      false,
      null,
    ]);
    expect(sent('Session.getSettings')).toEqual([
      {
        query: [
          ['webmail', 'im', 'enabled'],
          ['webmail', 'im', 'soundEnabled'],
        ],
      },
    ]);
    expect(server.requests).toHaveLength(3);
  });

  test('answers at once when no key needs the server', async () => {
    start();
    // This key starts with none of the three server prefixes. Its value is the empty list that the
    // start stored.
    expect(await outcome((callback) => settings.load(['mailSignatureImages'], callback))).toEqual(['success', []]);
  });

  test('fails once, early enough for the caller to show the error himself', async () => {
    start();
    // The failure function runs within the failing call, before the general display, which is why
    // it can still stop the error there.
    const failure = vi.fn((_errors, { response }) => response.stopErrorProcessing());
    const success = vi.fn();
    settings.load(['webmail.lang', 'outOfOffice'], { success, failure });
    // Both calls go out before `load` returns, the settings first and the out-of-office record
    // second.
    const [first, second] = server.requests;
    first?.fail(1000);
    second?.fail(1000);
    await vi.waitFor(() => expect(failure).toHaveBeenCalled());
    // Gives a wrong second call of `failure` one more turn to show up before the count.
    await Promise.resolve();
    expect(failure).toHaveBeenCalledTimes(1);
    expect(failure.mock.calls[0]?.[0]).toMatchObject({ code: 1000 });
    expect(success).not.toHaveBeenCalled();
    expect(shown).toHaveLength(1); // that of the other call
  });
});

describe('saving', () => {
  test('sends the saved keys only, and says when it is done', async () => {
    start({ settings: { webmail: { timeZone: 'Europe/Prague', pageSize: 50 } } });
    server.on('Session.setSettings', () => ({}));
    const [result, store] = await outcome((callback) => settings.save(['webmail.lang', 'webmail.timeZone'], callback));
    expect([result, store]).toEqual(['success', settings]);
    expect(sent('Session.setSettings')).toEqual([{ settings: { webmail: { lang: 'en', timeZone: 'Europe/Prague' } } }]);
  });

  test('sends the out-of-office record whole, and user details by key', async () => {
    start({ outOfOffice: { isEnabled: false, text: 'Away' }, userDetails: { preferredAddress: 'a@x.org' } });
    server.on('Session.setOutOfOffice', () => ({})).on('Session.setUserInfo', () => ({}));
    // One changed key is enough to send the whole record, so `text` goes along unchanged. User
    // details are picked by key instead.
    settings.set('outOfOffice.isEnabled', true);
    await outcome((callback) => settings.save(['outOfOffice.isEnabled', 'userDetails.preferredAddress'], callback));
    expect(sent('Session.setOutOfOffice')).toEqual([{ settings: { isEnabled: true, text: 'Away' } }]);
    expect(sent('Session.setUserInfo')).toEqual([{ userDetails: { preferredAddress: 'a@x.org' } }]);
  });

  test('fails without a request when there is nothing to save, and once when two methods fail', async () => {
    start({ outOfOffice: {} });
    // The key has no value in the tree, so the save ends before its request and `failure` gets no
    // reasons.
    expect(await outcome((callback) => settings.save(['webmail.nothing'], callback))).toEqual(['failure']);
    expect(server.requests).toHaveLength(0);

    const failure = vi.fn();
    settings.save(['webmail.lang', 'outOfOffice'], { failure });
    // Both writes must settle before the save reports anything. Failing just one would leave
    // `failure` waiting.
    for (const request of server.requests) request.fail(1000);
    await vi.waitFor(() => expect(failure).toHaveBeenCalled());
    await Promise.resolve();
    expect(failure.mock.calls).toEqual([[]]);
  });
});

describe('the signature', () => {
  // The part of an id after the slash is the name that the stored signature uses: `store/logo`
  // appears there as `logo`.
  const signatureImageList = [
    { id: 'store/logo', url: '/img/1' },
    { id: 'store/old', url: '/img/2' },
  ];

  test('shows its images, and names them when it is saved', async () => {
    // The displayed form also loses the spaces around the signature.
    start({ settings: { webmail: { mailSignature: ' <img src="logo"><img src="old"> ' } }, signatureImageList });
    expect(settings.get('webmail.mailSignature')).toBe('<img src="/shell/img/1"><img src="/shell/img/2">');

    // the user takes one image out and puts a new one in
    server
      .on('Session.removeSignatureImage', () => ({}))
      .on('Session.addSignatureImage', () => ({ result: [{ id: 'store/new', url: '/img/3' }] }))
      .on('Session.setSettings', () => ({}));
    // `get` gives the stored list itself, so pushing changes the tree. An image marked new is sent
    // when its address occurs in the signature.
    settings.get('mailSignatureImages')?.push({ id: 'upload-7', url: '/upload/7', isNew: true });
    settings.set('webmail.mailSignature', '<img src="/shell/img/1"><img src="/upload/7">');
    await outcome((callback) => settings.save(['webmail.mailSignature'], callback));

    // New images are added first, then the signature is stored, and unused images are removed
    // last. `/shell/img/2` no longer occurs in the signature, so `store/old` goes.
    expect(sent('Session.removeSignatureImage')).toEqual([{ ids: ['store/old'] }]);
    expect(sent('Session.addSignatureImage')).toEqual([{ ids: ['upload-7'] }]);
    // The upload's address was first replaced by `/shell/img/3`, which then became the stored name
    // `new`.
    expect(sent('Session.setSettings')).toEqual([
      { settings: { webmail: { mailSignature: '<img src="logo"><img src="new">' } } },
    ]);
    // Only the copy that is sent takes the stored form; the tree keeps full addresses.
    expect(settings.get('webmail.mailSignature')).toBe('<img src="/shell/img/1"><img src="/shell/img/3">');
    expect(settings.get('mailSignatureImages')?.map(({ id }) => id)).toEqual(['store/logo', 'store/new']);
  });

  // The columns are the refused method, the outcome, the removal requests and the errors shown. A
  // refused signature stops the save before any removal. A refused removal comes after the
  // signature is stored, and it is quiet, so the save still succeeds and a later one can try
  // again.
  test.each([
    ['Session.setSettings', 'failure', 0, 1],
    ['Session.removeSignatureImage', 'success', 1, 0],
  ] as const)(
    'when %s is refused, the save is a %s and every image stays',
    async (method, result, removals, errors) => {
      start({ settings: { webmail: { mailSignature: '<img src="logo"><img src="old">' } }, signatureImageList });
      server.on('Session.setSettings', () => ({}));
      // In the first row this replaces the handler set just above, so the order of the two
      // matters.
      server.on(method, () => {
        throw { code: 1000 };
      });
      // The new text uses neither image, which makes both of them due for removal.
      settings.set('webmail.mailSignature', 'Ann');
      const [outcomeOfSave] = await outcome((callback) => settings.save(['webmail.mailSignature'], callback));
      expect([outcomeOfSave, sent('Session.removeSignatureImage').length, shown.length]).toEqual([
        result,
        removals,
        errors,
      ]);
      expect(settings.get('mailSignatureImages')).toHaveLength(2);
    },
  );

  test("is loaded with its images, and shows those known so far when they can't be told", async () => {
    start({ signatureImageList });
    let images = signatureImageList;
    server
      .on('Session.getSettings', () => ({ settings: { webmail: { mailSignature: '<img src="logo">' } } }))
      .on('Session.getSignatureImageList', () => {
        // An empty list stands for a refused call here, so the second load fails after the
        // settings themselves have arrived.
        if (images.length === 0) throw { code: 1000 };
        return { list: images };
      });
    const load = () => outcome((callback) => settings.load(['webmail.mailSignature'], callback));
    expect(await load()).toEqual(['success', '<img src="/shell/img/1">']);
    images = [];
    expect(await load()).toEqual(['failure']);
    // The loaded settings are merged only once the image list is there. The raw `logo` therefore
    // never reaches the tree.
    expect(settings.get('webmail.mailSignature')).toBe('<img src="/shell/img/1">');
  });

  test('stays as it is when the server has none', async () => {
    start({
      settings: { webmail: { mailSignature: '<img src="logo">' } },
      signatureImageList: [{ id: 'a/logo', url: '/img/logo' }],
    });
    server
      .on('Session.getSettings', () => ({ settings: {} }))
      .on('Session.getSignatureImageList', () => ({ list: [{ id: 'a/logo', url: '/img/logo' }] }));
    // The tree already holds the displayed form. It is turned back with the old images before the
    // new ones are applied, so the prefix isn't added twice.
    await outcome((callback) => settings.load(['webmail.mailSignature'], callback));
    expect(settings.get('webmail.mailSignature')).toBe('<img src="/shell/img/logo">');
  });
});
