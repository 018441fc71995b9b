import { type ESTree, parseSync } from 'vite';
import { contexts } from '../../app/web/webmail/locale/contexts.ts';
import { pluralGroup } from '../../app/web/webmail/locale/plural.ts';
import { findCalls, lookUp, type Scope } from './findCalls.ts';

/** A text of the code, as the tables must hold it. */
export interface FoundText {
  text: string;
  context: string;
  /** File and line. */
  place: string;
  /** The call's note for translators. */
  comment?: string;
}

export interface Collected {
  texts: FoundText[];
  faults: string[];
  /** Calls that run while their file loads: their texts stay English if the table comes later. */
  tooEarly: string[];
}

const known: readonly string[] = contexts;
const tag = /<\/?(?:a|b|br|div|em|i|li|p|small|span|strong|u|ul)(?:\s[^>]*)?\/?>/gi;

/** Finds the texts that a file gives to the translator, and the calls that would fail at run time. */
export function collect(file: string, source: string): Collected {
  const { program, errors } = parseSync(file, source);
  if (errors.length > 0) return { texts: [], tooEarly: [], faults: [`${file}: ${errors[0]?.message}`] };
  const result: Collected = { texts: [], faults: [], tooEarly: [] };
  const placeOf = (node: { start: number }) => `${file}:${source.slice(0, node.start).split('\n').length}`;
  const { calls, renamed } = findCalls(program, source);
  for (const node of renamed) {
    result.faults.push(`${placeOf(node)}: "${node.local.name}" hides the translator: import that under its own name`);
  }
  for (const { node, callee, scope, runsAtLoad } of calls) {
    const place = placeOf(node);
    const fault = (message: string) => result.faults.push(`${place}: ${message}`);
    if (runsAtLoad && callee !== 'trLater')
      result.tooEarly.push(`${place}: ${callee} runs while the file loads: use trLater`);
    const [textNode, contextNode, options] = node.arguments;
    const hasContext = contextNode && source.slice(contextNode.start, contextNode.end) !== 'undefined';
    const contextsHere = hasContext ? literals(contextNode, scope) : ['common'];
    if (!contextsHere) {
      fault('the context must be a literal');
      continue;
    }
    const texts = textNode && literals(textNode, scope);
    if (!texts) {
      // the server's messages come from outside
      if (contextsHere.some((context) => context !== 'serverMessage')) {
        fault('the text must be a literal; in a table of data use trLater');
      }
      continue;
    }
    const comment = commentOf(options, scope);
    for (const context of contextsHere) {
      if (!known.includes(context)) fault(`there is no context "${context}"`);
      for (const text of texts) result.texts.push({ text, context, place, comment });
    }
    for (const text of texts) {
      if (callee !== 't_tr' && text.search(tag) >= 0) fault(`"${text}" holds a tag: use t_tr`);
      if (callee === 'trLater') continue; // its options come later
      if (text.search(pluralGroup) >= 0 && !mayHave(options, 't_pluralityBy')) fault(`"${text}" needs a count`);
      if (text.includes('%') && !mayHave(options, 't_args')) fault(`"${text}" needs values`);
    }
  }
  return result;
}

/** All texts that an expression can be; nothing when one of them is known only at run time. */
function literals(node: ESTree.Argument, scope: Scope): string[] | undefined {
  switch (node.type) {
    case 'Literal':
      return typeof node.value === 'string' ? [node.value] : undefined;
    case 'TemplateLiteral':
      return node.expressions.length === 0 ? [node.quasis[0]?.value.cooked ?? ''] : undefined;
    case 'ParenthesizedExpression':
      return literals(node.expression, scope);
    case 'ConditionalExpression': {
      const one = literals(node.consequent, scope);
      const other = literals(node.alternate, scope);
      return one && other && [...one, ...other];
    }
    case 'Identifier': {
      const value = lookUp(node.name, scope);
      return value?.type === 'Literal' ? literals(value, scope) : undefined;
    }
    default:
      return undefined;
  }
}

function commentOf(options: ESTree.Argument | undefined, scope: Scope): string | undefined {
  if (options?.type !== 'ObjectExpression') return undefined;
  for (const property of options.properties) {
    if (property.type !== 'Property' || property.key.type !== 'Identifier') continue;
    if (property.key.name === 't_comment') return literals(property.value, scope)?.join('; ');
  }
  return undefined;
}

/** Only an object that is written at the call can be seen to lack a member. */
function mayHave(options: ESTree.Argument | undefined, member: string): boolean {
  if (!options) return false;
  if (options.type !== 'ObjectExpression') return true;
  return options.properties.some(
    (property) =>
      property.type === 'SpreadElement' || (property.key.type === 'Identifier' && property.key.name === member),
  );
}
