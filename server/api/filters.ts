/*
 * Keeps the mail rules and spam settings of an account and answers the calls that read and write
 * them. Whoever reads the rules gets a stamp with them and must send it back with the next rule
 * call; if the rules were written in between, the call is refused. A write of rules goes through
 * one function that numbers them anew and sets a new stamp. Spam settings are replaced as a whole
 * and have no part in the stamp.
 */
import { ErrorCodeNoSuchEntity, ErrorCodeOperationFailed } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { isAnna } from '../data/people.ts';
import { RULES, type StoredRule, WHITE_LIST } from '../data/rules.ts';
import { writeScript } from '../files/sieve.ts';
import { type Account, perAccount } from '../world/account.ts';
import type { Call, Methods } from './call.ts';
import { ServerError } from './errors.ts';

/** Not 0 or 1, so that a client that takes an index for an id is found out. */
const FIRST_ID = 101;

const filtersOf = perAccount(({ login }, world) => {
  const whiteList = isAnna(login) ? WHITE_LIST : [];
  const spam: ApiRecord<'SpamSettings'> = {
    isEnabled: true,
    whiteListContacts: true,
    autoupdateWhiteList: false,
    whiteList,
  };
  return { rules: numbered(isAnna(login) ? RULES : []), stamp: world.newWatermark(), spam };
});

/** Rules and spam settings are stored, never carried out. */
export const filters: Methods = {
  'Filters.get'({ account }) {
    const { rules, stamp } = filtersOf(account);
    // The list leaves out scripts, so a client that sends it back can't return them; `Filters.set`
    // restores them.
    return { dataStamp: stamp, filters: rules.map(({ script: _, ...rule }) => rule) };
  },

  'Filters.set'(call, { currentDataStamp, filters }) {
    const known = currentRules(call.account, currentDataStamp);
    // An incomplete rule gets its stored script back by id. This must happen before the rules are
    // numbered anew. If such a rule has an unknown id, the call fails and nothing is stored.
    const scriptOf = ({ id, isIncomplete }: StoredRule) => (isIncomplete ? ruleWithId(known, id).script : undefined);
    return store(
      call,
      filters.map((rule) => ({ ...rule, script: scriptOf(rule) })),
    );
  },

  'Filters.getById'({ account }, { currentDataStamp, id }) {
    const rule = ruleWithId(currentRules(account, currentDataStamp), id);
    // A rule without a stored script gets one written from its own fields.
    const { isEnabled, description, script = writeScript(rule) } = rule;
    return { rule: { id, isEnabled, description, script } };
  },

  'Filters.setById'(call, { currentDataStamp, rule: { script, ...fields } }) {
    const known = currentRules(call.account, currentDataStamp);
    const old = ruleWithId(known, fields.id);
    // A script that comes back as it was sent is no rewrite, so a client can change just the
    // description and keep the conditions and actions.
    const isRewritten = script !== undefined && script !== (old.script ?? writeScript(old));
    // The order of the spreads matters: a rewritten script must empty the conditions and actions
    // of the old rule, which no longer describe it.
    const changed = {
      ...old,
      ...fields,
      ...(isRewritten && { script, isIncomplete: true, conditions: [], actions: [] }),
    };
    // Comparing by identity works because `old` was taken from this very list.
    return store(
      call,
      known.map((rule) => (rule === old ? changed : rule)),
    );
  },

  'Session.getSpamSettings': ({ account }) => ({ settings: filtersOf(account).spam }),

  'Session.setSpamSettings'({ account }, { settings }) {
    filtersOf(account).spam = settings;
    return {};
  },
};

function numbered(rules: StoredRule[]): StoredRule[] {
  // Ids follow the position. Three rules get 101, 102 and 103; once the first is gone, the former
  // 102 is 101. An id therefore means something only together with the stamp it came with.
  return rules.map((rule, index) => ({ ...rule, id: String(FIRST_ID + index) }));
}

function currentRules(account: Account, knownStamp: unknown): StoredRule[] {
  const { rules, stamp } = filtersOf(account);
  if (knownStamp === stamp) return rules;
  throw new ServerError(
    ErrorCodeOperationFailed,
    "User's filters settings were concurrently modified by another client.",
  );
}

function ruleWithId(rules: StoredRule[], id: string | undefined): StoredRule {
  const rule = rules.find((one) => one.id === id);
  if (!rule) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
  return rule;
}

/**
 * Numbers and stamp change together, so that ids from an earlier list are refused with their old
 * stamp.
 */
function store({ world, account }: Call, rules: StoredRule[]): { newDataStamp: number } {
  const stored = filtersOf(account);
  stored.rules = numbered(rules);
  stored.stamp = world.newWatermark();
  return { newDataStamp: stored.stamp };
}
