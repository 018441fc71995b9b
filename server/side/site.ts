import { isPlugin } from '../http/plugins.ts';
import type { Site } from '../http/site.ts';
import type { StateSetters } from './command.ts';

/** What an administrator would switch on. */
export const siteState: StateSetters = {
  /** `true`, or the page's state and branding; `false` switches it off. */
  singleSignOn(value: Site['singleSignOn'] | boolean, { services }) {
    services.site.singleSignOn = value === true ? {} : value || undefined;
  },

  /** The single sign-on page gets `id` as its cookie; with a `url`, the pages that wait under that id are sent there. */
  relogin({ id, url }: { id: string; url?: string }, { services }) {
    services.site.reloginId = id;
    if (url !== undefined && services.sso.sendOn(id, url) === 0) throw new Error(`No page waits under "${id}".`);
  },

  probe(isOn: boolean, { services }) {
    services.site.hasProbe = isOn;
  },

  /** "sample", "failing", or both. */
  plugins(ids: string[], { services }) {
    const unknown = ids.find((id) => !isPlugin(id));
    if (unknown !== undefined) throw new Error(`There is no plug-in "${unknown}".`);
    services.site.plugins = ids;
  },
};
