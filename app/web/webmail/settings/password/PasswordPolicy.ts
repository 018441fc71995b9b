import { constants } from '../../frame/start/constants.ts';
import { tr } from '../../locale/translate.ts';

export interface PolicyRules {
  minLength?: number;
  requiredCharGroups?: number;
  canContainUserName?: boolean;
}

export type RuleId = keyof PolicyRules;

/** A row of the hint. */
export type PolicyRule = { [K in RuleId]-?: { id: K; value: PolicyRules[K]; description: string } }[RuleId];

export interface ValidationResult {
  isValid: boolean;
  containsUserNameOrEmail: boolean;
  hasRequiredLength: boolean;
  foundGroups: number;
  hasRequiredGroups: boolean;
}

const REQUIRED_GROUPS = 3;
/** Digits, symbols (with the space), lower and upper case. Other letters only add to the length. */
const GROUPS = [/[0-9]/, /[ -/:-@[-`{-~]/, /[a-z]/, /[A-Z]/];

/** Tests a password rule by rule. That only informs the user: the server decides. */
export class PasswordPolicy {
  readonly #rules: PolicyRules;

  constructor(rules: PolicyRules) {
    this.#rules = rules;
  }

  validate(password = ''): ValidationResult {
    const { canContainUserName, minLength = 0, requiredCharGroups = 0 } = this.#rules;
    const lowered = password.toLowerCase();
    const containsUserNameOrEmail = !canContainUserName && nameParts().some((part) => lowered.includes(part));
    const hasRequiredLength = password.length >= minLength;
    const foundGroups = GROUPS.filter((group) => group.test(password)).length;
    const hasRequiredGroups = foundGroups >= requiredCharGroups;
    const isValid = hasRequiredGroups && hasRequiredLength && !containsUserNameOrEmail;
    return { isValid, containsUserNameOrEmail, hasRequiredLength, foundGroups, hasRequiredGroups };
  }
}

/** The rules of the server's policy; none while that is off. */
export function policyRules(): PolicyRule[] {
  const { isEnabled, minLength } = constants.passwordPolicy ?? {};
  if (!isEnabled) return [];
  const length = tr('at least %1 characters', 'passwordPolicy', {
    t_args: [minLength ?? 0],
    t_comment: 'one line of a list: what a password must have',
  });
  const groups = tr('at least %1 groups of characters', 'passwordPolicy', {
    t_args: [REQUIRED_GROUPS],
    t_comment: 'one line of a list: what a password must have; small letters, capitals, digits and signs are groups',
  });
  return [
    ...(minLength === undefined ? [] : [{ id: 'minLength', value: minLength, description: length } as const]),
    { id: 'requiredCharGroups', value: REQUIRED_GROUPS, description: groups },
    {
      id: 'canContainUserName',
      value: false,
      description: tr('not contain your name or email', 'passwordPolicy', {
        t_comment: 'one line of a list: what a password must fulfil',
      }),
    },
  ];
}

/** The words of the user's name, and all parts of the addresses but the top-level domain. */
function nameParts(): string[] {
  const ofAddresses = constants.userEmails.flatMap((address) => {
    const [local, domain = ''] = address.split('@');
    return [local, ...domain.split('.').slice(0, -1)];
  });
  return [...constants.fullName.split(' '), ...ofAddresses].filter(Boolean).map((part) => part.toLowerCase());
}
