import type { CoreDelegateHandler } from '@core/sites/delegate-base';
import { CoreError } from '@core/services/error';
import type { CoreSitePluginFunctions } from './siteplugins.records';

type Operation = (...args: unknown[]) => unknown;

/**
 * Functions of a plug-in take the place of the handler's operations of the same name. What they refuse on purpose is
 * refused; where one fails by mistake the handler's own operation answers, and `report` hears of it.
 */
export function useOwnFunctions(
  handler: CoreDelegateHandler,
  functions: CoreSitePluginFunctions,
  report: (operation: string, error: unknown) => void,
): void {
  const operations = handler as unknown as Record<string, unknown>;
  for (const [name, own] of Object.entries(functions)) {
    const usual = operations[name];
    if (name !== 'constructor' && isOperation(usual) && isOperation(own)) {
      operations[name] = (...args: unknown[]) => {
        const help = (error: unknown) => {
          if (!(error instanceof Error) || error instanceof CoreError) {
            throw error;
          }
          report(name, error);
          return usual.apply(handler, args);
        };
        try {
          const answer = own.apply(handler, args);
          return answer instanceof Promise ? answer.catch(help) : answer;
        } catch (error) {
          return help(error);
        }
      };
    }
  }
}

function isOperation(member: unknown): member is Operation {
  return typeof member === 'function';
}
