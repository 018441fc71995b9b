import { type ESTree, Visitor } from 'vite';

/** The names of a block; without a value where it is known only at run time. */
export interface Scope {
  names: Map<string, ESTree.Expression | undefined>;
  outer?: Scope;
}

export interface FoundCall {
  node: ESTree.CallExpression;
  /** The function's name as written. */
  callee: string;
  scope: Scope;
  /** The call runs as soon as its file is loaded. */
  runsAtLoad: boolean;
}

const translators = ['tr', 't_tr', 'trLater'];
/** Layers below the translator get it handed in. */
const handedIn = /(?:^|\.)hooks\.translate$/;
/** Methods that call their callback at once. */
const eager = /\.(?:map|flatMap|forEach|filter|reduce|from)$/;

/** Finds the calls of the translator in a file, and the imports that hide some by another name. */
export function findCalls(program: ESTree.Program, source: string) {
  const calls: FoundCall[] = [];
  const renamed: ESTree.ImportSpecifier[] = [];
  let scope: Scope = { names: new Map() };
  const enter = () => {
    scope = { names: new Map(), outer: scope };
  };
  const leave = () => {
    scope = scope.outer ?? scope;
  };
  /** Functions and instance fields, whose code runs later. */
  const deferred: ESTree.Span[] = [];
  const calledAtOnce = new Set<ESTree.Span>();
  const enterFunction = (node: ESTree.Span & { params: ESTree.ParamPattern[] }) => {
    enter();
    if (!calledAtOnce.has(node)) deferred.push(node);
    for (const param of node.params) if (param.type === 'Identifier') scope.names.set(param.name, undefined);
  };
  new Visitor({
    BlockStatement: enter,
    'BlockStatement:exit': leave,
    FunctionDeclaration: enterFunction,
    'FunctionDeclaration:exit': leave,
    FunctionExpression: enterFunction,
    'FunctionExpression:exit': leave,
    ArrowFunctionExpression: enterFunction,
    'ArrowFunctionExpression:exit': leave,
    VariableDeclaration({ kind, declarations }) {
      for (const { id, init } of declarations) {
        if (id.type === 'Identifier') scope.names.set(id.name, (kind === 'const' && init) || undefined);
      }
    },
    PropertyDefinition(node) {
      if (!node.static) deferred.push(node);
    },
    ImportSpecifier(node) {
      const name = source.slice(node.imported.start, node.imported.end);
      if (translators.includes(name) && node.local.name !== name) renamed.push(node);
    },
    CallExpression(node) {
      const callee = source.slice(node.callee.start, node.callee.end);
      if (node.callee.type === 'ParenthesizedExpression') calledAtOnce.add(node.callee.expression);
      if (eager.test(callee)) for (const argument of node.arguments) calledAtOnce.add(argument);
      if (!translators.includes(callee) && !handedIn.test(callee)) return;
      const runsAtLoad = !deferred.some(({ start, end }) => start <= node.start && node.end <= end);
      calls.push({ node, callee, scope, runsAtLoad });
    },
  }).visit(program);
  return { calls, renamed };
}

/** The value of a name at a place; undefined when it is known only at run time. */
export function lookUp(name: string, scope: Scope): ESTree.Expression | undefined {
  let place: Scope | undefined = scope;
  while (place && !place.names.has(name)) place = place.outer;
  return place?.names.get(name);
}
