import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Handlers of taps, in a template or in the host of a directive. */
const TAPS = /\((?:click|submit|ngSubmit|action|chosen|on(?:Click|Delete|Submit))\)['"]?\s*[=:]\s*(["'])(.*?)\1/gs;
const OWN_CALLS = /(?<![.\w])\w+(?=\()/g;

const PROMISE = ':matches([async=true], [returnType.typeAnnotation.typeName.name="Promise"])';
const COMPONENT = 'ClassDeclaration:has(> Decorator[expression.callee.name=/^(Component|Directive)$/])';

/** What a tap starts and does not end at once is an `action`, so that a second tap cannot start it again. */
export const tapsRunActions = {
  meta: {
    type: 'problem',
    messages: {
      again: "A second tap starts this again before it is done. Make it an action of '@core/services/action'.",
    },
  },
  create(context) {
    const check = (member) => {
      const component = member.parent.parent;
      if (findTapped(component, context).has(member.key.name)) {
        context.report({ node: member.key, messageId: 'again' });
      }
    };
    return {
      [`${COMPONENT} > ClassBody > MethodDefinition:has(> FunctionExpression${PROMISE})`]: check,
      [`${COMPONENT} > ClassBody > PropertyDefinition:has(> ArrowFunctionExpression${PROMISE})`]: check,
      [`${COMPONENT} > ClassBody > MethodDefinition:has(ExpressionStatement > UnaryExpression[operator="void"] > CallExpression[callee.object.type!="ThisExpression"])`]:
        check,
    };
  },
};

function findTapped({ decorators }, { sourceCode, filename }) {
  const text = decorators.map((decorator) => sourceCode.getText(decorator)).join();
  const file = /templateUrl: '(.+?)'/.exec(text)?.[1];
  const template = file ? readFileSync(join(dirname(filename), file), 'utf8') : '';
  return new Set([...(text + template).matchAll(TAPS)].flatMap(([, , handler]) => handler.match(OWN_CALLS) ?? []));
}
