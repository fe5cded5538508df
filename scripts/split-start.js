// Splits what the first page loads by use: where it needs a part of a package, the build gives it the whole.
import { analyze } from 'eslint-scope';
import { parse } from 'espree';

/** Ends the name of the part that only later pages need. */
export const LATER = '?later';

const IMPORTS = /\bimport\{([^}]*)\}from"\.\/([\w.-]+)";/g;
const LOADED = /\bimport\("\.\/([\w.-]+)"\)/g;
/** Variables are exported by their own names, which must not meet those that the build gives. */
const OWN = 'own$';

/**
 * Takes the code of all files of a build by name. Of `main` and each file that it imports, the result has two parts: what
 * they need before anybody loads more, and `name?later`.
 */
export function splitStart(main, files) {
  const start = new Start(main, files);
  return new Map(
    [...files].flatMap(([name, code]) =>
      start.has(name)
        ? [name, name + LATER].map((part) => [part, start.write(name, part)])
        : [[name, start.link(code)]],
    ),
  );
}

class Start {
  #files = new Map();
  /** Who loads a file late looks for its exports by their names. */
  #loaded = new Set();

  constructor(main, files) {
    const add = (name) => {
      if (!this.has(name)) {
        this.#files.set(name, readFile(files.get(name)));
        this.#files.get(name).sources.forEach(add);
      }
    };
    add(main);
    for (const code of files.values()) {
      [...code.matchAll(LOADED)].forEach(([, name]) => this.#loaded.add(name));
    }
    for (const [name, { statements }] of this.#files) {
      statements.filter(({ isPure }) => !isPure).forEach((statement) => this.#need(name, statement));
      this.#openExports(name).forEach(([, local]) => this.#needVariable(name, local));
    }
  }

  has(name) {
    return this.#files.has(name);
  }

  /** The code of one of the two parts. */
  write(name, part) {
    const { owners, statements, effects } = this.#files.get(name);
    const isFirst = part === name;
    const own = statements.filter(({ isNeeded }) => !!isNeeded === isFirst);
    const open = isFirst ? this.#openExports(name) : [];
    const used = new Set([...own.flatMap(({ uses }) => [...uses]), ...open.map(([, local]) => local)]);
    const wanted = [...used].map((local) => ({ as: local, ...this.#locate(name, local) }));
    const exported = [...owners.keys()]
      .filter((local) => this.#locate(name, local).part === part)
      .map((local) => `${local} as ${OWN}${local}`)
      .concat(open.map(([exported, local]) => `${local} as ${exported}`));
    return [
      isFirst ? effects : '',
      importAll(wanted.filter((variable) => variable.part !== part)),
      ...own.map(({ code }) => code),
      `export{${exported}};`,
    ].join('');
  }

  /** Has the code of another file import each variable from the part that declares it. */
  link(code) {
    return code.replace(IMPORTS, (whole, names, source) => {
      if (!this.has(source)) {
        return whole;
      }
      const wanted = names.split(',').map((name) => name.split(' as '));
      return importAll(wanted.map(([name, as = name]) => ({ as, ...this.#locateExport(source, name) })));
    });
  }

  #need(name, statement) {
    if (!statement.isNeeded) {
      statement.isNeeded = true;
      statement.uses.forEach((local) => this.#needVariable(name, local));
    }
  }

  #needVariable(name, local) {
    const declared = this.#find(name, local);
    const { owners } = this.#files.get(declared.name);
    owners.get(declared.local).forEach((statement) => this.#need(declared.name, statement));
  }

  #openExports(name) {
    return this.#loaded.has(name) ? [...this.#files.get(name).exports] : [];
  }

  #locateExport(name, exported) {
    return this.#locate(name, this.#files.get(name).exports.get(exported));
  }

  /** The part that declares what a file calls `local`, and its name there. */
  #locate(name, local) {
    const declared = this.#find(name, local);
    const [owner] = this.#files.get(declared.name).owners.get(declared.local);
    return { local: declared.local, part: declared.name + (owner.isNeeded ? '' : LATER) };
  }

  #find(name, local) {
    const origin = this.#files.get(name).imports.get(local);
    return origin
      ? this.#find(origin.source, this.#files.get(origin.source).exports.get(origin.name))
      : { name, local };
  }
}

function importAll(wanted) {
  const parts = [...new Set(wanted.map(({ part }) => part))];
  return parts
    .map((part) => {
      const names = wanted.filter((one) => one.part === part).map(({ local, as }) => `${OWN}${local} as ${as}`);
      return `import{${names}}from"./${part}";`;
    })
    .join('');
}

/** What a file of the build imports and exports, and its statements with the variables that they use. */
function readFile(code) {
  const program = parse(code, { ecmaVersion: 'latest', sourceType: 'module', range: true });
  const imports = new Map();
  const exports = new Map();
  const sources = new Set();
  const statements = [];
  let effects = '';
  const addStatement = (node, isPure, start = '') =>
    statements.push({ range: node.range, code: `${start}${code.slice(...node.range)};`, isPure, uses: new Set() });
  for (const node of program.body) {
    switch (node.type) {
      case 'ImportDeclaration': {
        const source = node.source.value.slice('./'.length);
        sources.add(source);
        node.specifiers.forEach(({ local, imported }) => imports.set(local.name, { source, name: imported.name }));
        effects += node.specifiers.length ? '' : code.slice(...node.range);
        break;
      }
      case 'ExportNamedDeclaration':
        node.specifiers.forEach(({ local, exported }) => exports.set(exported.name, local.name));
        break;
      case 'VariableDeclaration':
        node.declarations.forEach((one) => addStatement(one, isPure(one.init), `${node.kind} `));
        break;
      default:
        addStatement(node, node.type === 'FunctionDeclaration' || node.type === 'ClassDeclaration');
    }
  }

  /** The statements that declare or change a variable. They stay together, since nobody can change what he imports. */
  const owners = new Map();
  const scope = analyze(program, { ecmaVersion: 2022, sourceType: 'module' }).acquire(program, true);
  const findStatement = ({ range: [start] }) => statements.find(({ range }) => start >= range[0] && start < range[1]);
  for (const { name, defs, references } of scope.variables.filter(({ name }) => !imports.has(name))) {
    const changes = references.filter((reference) => reference.isWrite()).map(({ identifier }) => identifier);
    owners.set(name, [...new Set([...defs.map((definition) => definition.name), ...changes].map(findStatement))]);
  }
  for (const { name, references } of scope.variables) {
    for (const reference of references) {
      const statement = findStatement(reference.identifier);
      statement?.uses.add(name);
      if (statement && reference.from === scope && reference.isRead() && owners.get(name)?.length > 1) {
        // It needs the value of this moment.
        statement.isPure = false;
      }
    }
  }
  return { imports, exports, sources, statements, owners, effects };
}

/** Whether nobody notices when a value is made later or never. No class does anything by being there. */
function isPure(node) {
  switch (node?.type) {
    case undefined:
    case 'ArrowFunctionExpression':
    case 'ClassExpression':
    case 'FunctionExpression':
    case 'Identifier':
    case 'Literal':
      return true;
    case 'ArrayExpression':
      return node.elements.every(isPure);
    case 'ObjectExpression':
      return node.properties.every(({ value }) => isPure(value));
    case 'NewExpression':
      return node.arguments.every(isPure);
    case 'UnaryExpression':
      return isPure(node.argument);
    case 'CallExpression':
      // The build wraps classes in functions.
      return node.callee.body?.body?.[0]?.type === 'ClassDeclaration';
    default:
      return false;
  }
}
