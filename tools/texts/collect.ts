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

const translators = ['tr', 't_tr', 'trLater'];
/** Layers below the translator get it handed in. */
const handedIn = /(?:^|\.)hooks\.translate$/;
const known: readonly string[] = contexts;
export const tag = /<\/?(?:a|b|br|div|em|i|li|p|small|span|strong|u|ul)(?:\s[^>]*)?\/?>/gi;

/** Finds the texts that a file gives to the translator, and the calls that would fail at run time. */
export function collect(file: string, source: string): Collected {
  const { program, errors } = parseSync(file, source);
  if (errors.length > 0) return { texts: [], faults: [`${file}: ${errors[0]?.message}`] };
  const result: Collected = { texts: [], faults: [] };
  const placeOf = (node: { start: number }) => `${file}:${source.slice(0, node.start).split('\n').length}`;
  let scope: Scope = { names: new Map() };
  const enter = () => {
    scope = { names: new Map(), outer: scope };
  };
  const leave = () => {
    scope = scope.outer ?? scope;
  };
  const enterFunction = ({ params }: { params: ESTree.ParamPattern[] }) => {
    enter();
    for (const param of params) if (param.type === 'Identifier') scope.names.set(param.name, undefined);
  };
  const found: { node: ESTree.CallExpression; scope: Scope }[] = [];
  new Visitor({
    VariableDeclaration({ kind, declarations }) {
      for (const { id, init } of declarations) {
        if (id.type === 'Identifier') scope.names.set(id.name, (kind === 'const' && init) || undefined);
      }
    },
    BlockStatement: enter,
    'BlockStatement:exit': leave,
    FunctionDeclaration: enterFunction,
    'FunctionDeclaration:exit': leave,
    FunctionExpression: enterFunction,
    'FunctionExpression:exit': leave,
    ArrowFunctionExpression: enterFunction,
    'ArrowFunctionExpression:exit': leave,
    ImportSpecifier(node) {
      const name = source.slice(node.imported.start, node.imported.end);
      if (translators.includes(name) && node.local.name !== name) {
        result.faults.push(`${placeOf(node)}: "${name}" must keep its name, or its texts aren't found`);
      }
    },
    CallExpression(node) {
      const callee = source.slice(node.callee.start, node.callee.end);
      if (translators.includes(callee) || handedIn.test(callee)) found.push({ node, scope });
    },
  }).visit(program);

  for (const { node, scope } of found) {
    const place = placeOf(node);
    const fault = (message: string) => result.faults.push(`${place}: ${message}`);
    const name = source.slice(node.callee.start, node.callee.end);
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

/** The names of a block; without a value where it is known only at run time. */
interface Scope {
  names: Map<string, ESTree.Expression | undefined>;
  outer?: Scope;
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
      let place: Scope | undefined = scope;
      while (place && !place.names.has(node.name)) place = place.outer;
      const value = place?.names.get(node.name);
      return value?.type === 'Literal' ? literals(value, scope) : undefined;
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
