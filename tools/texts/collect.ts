import { type ESTree, parseSync, Visitor } from 'vite';
import { contexts } from '../../app/web/webmail/locale/contexts.ts';
import { pluralGroup } from '../../app/web/webmail/locale/plural.ts';

/** A text of the code, as the tables must hold it. */
export interface FoundText {
  text: string;
  context: string;
  /** File and line. */
  place: string;
}

export interface Collected {
  texts: FoundText[];
  faults: string[];
}

/** Layers below the translator get it handed in as `hooks.translate`. */
const calls = ['tr', 't_tr', 'trLater', 'hooks.translate'];
const known: readonly string[] = contexts;
export const tag = /<\/?(?:a|b|br|div|em|i|li|p|small|span|strong|u|ul)(?:\s[^>]*)?\/?>/gi;

/** Finds the texts that a file gives to the translator, and the calls that would fail at run time. */
export function collect(file: string, source: string): Collected {
  const { program, errors } = parseSync(file, source);
  if (errors.length > 0) return { texts: [], faults: [`${file}: ${errors[0]?.message}`] };
  const result: Collected = { texts: [], faults: [] };
  const constants = new Map<string, ESTree.Expression>();
  const found: ESTree.CallExpression[] = [];
  new Visitor({
    VariableDeclarator({ id, init }) {
      if (id.type === 'Identifier' && init) constants.set(id.name, init);
    },
    CallExpression(node) {
      if (calls.includes(source.slice(node.callee.start, node.callee.end))) found.push(node);
    },
  }).visit(program);

  for (const node of found) {
    const place = `${file}:${source.slice(0, node.start).split('\n').length}`;
    const fault = (message: string) => result.faults.push(`${place}: ${message}`);
    const name = source.slice(node.callee.start, node.callee.end);
    const [textNode, contextNode, options] = node.arguments;
    const hasContext = contextNode && source.slice(contextNode.start, contextNode.end) !== 'undefined';
    const contextsHere = hasContext ? literals(contextNode, constants) : ['common'];
    if (!contextsHere) {
      fault('the context must be a literal');
      continue;
    }
    const texts = textNode && literals(textNode, constants);
    if (!texts) {
      // the server's messages come from outside
      if (contextsHere.some((context) => context !== 'serverMessage')) {
        fault('the text must be a literal; in a table of data use trLater');
      }
      continue;
    }
    for (const context of contextsHere) {
      if (!known.includes(context)) fault(`there is no context "${context}"`);
      for (const text of texts) result.texts.push({ text, context, place });
    }
    for (const text of texts) {
      if (name !== 't_tr' && text.search(tag) >= 0) fault(`"${text}" holds a tag: use t_tr`);
      if (name === 'trLater') continue; // its options come later
      if (text.search(pluralGroup) >= 0 && !mayHave(options, 't_pluralityBy')) fault(`"${text}" needs a count`);
      if (text.includes('%') && !mayHave(options, 't_args')) fault(`"${text}" needs values`);
    }
  }
  return result;
}

/** All texts that an expression can be; nothing when one of them is known only at run time. */
function literals(node: ESTree.Argument, constants: Map<string, ESTree.Expression>): string[] | undefined {
  switch (node.type) {
    case 'Literal':
      return typeof node.value === 'string' ? [node.value] : undefined;
    case 'TemplateLiteral':
      return node.expressions.length === 0 ? [node.quasis[0]?.value.cooked ?? ''] : undefined;
    case 'ConditionalExpression': {
      const one = literals(node.consequent, constants);
      const other = literals(node.alternate, constants);
      return one && other && [...one, ...other];
    }
    case 'Identifier': {
      const value = constants.get(node.name);
      return value?.type === 'Literal' ? literals(value, constants) : undefined;
    }
    default:
      return undefined;
  }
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
