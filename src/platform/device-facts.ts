/** What some browsers tell of the device when they are asked. */
interface UserAgentData {
  getHighEntropyValues(names: readonly string[]): Promise<{
    readonly platform?: string;
    readonly platformVersion?: string;
    readonly model?: string;
    readonly fullVersionList?: readonly { readonly brand: string; readonly version: string }[];
  }>;
}

/** Empty for what the browser keeps to itself. */
export interface DeviceFacts {
  /** The browser by name, with its version. */
  readonly browser: string;
  readonly platform: string;
  readonly osVersion: string;
  readonly model: string;
}

/** Browsers add a brand that does not exist, so that nobody relies on the list. */
const INVENTED = /\bNot\b.*\bBrand\b/i;

export async function readDeviceFacts(): Promise<DeviceFacts> {
  const { userAgentData } = navigator as { userAgentData?: UserAgentData };
  const names = ['platformVersion', 'model', 'fullVersionList'];
  const facts = await userAgentData?.getHighEntropyValues(names).catch(() => undefined);
  const { platform = '', platformVersion: osVersion = '', model = '', fullVersionList = [] } = facts ?? {};
  const browser = fullVersionList.findLast(({ brand }) => !INVENTED.test(brand));
  return { browser: browser ? `${browser.brand} ${browser.version}` : '', platform, osVersion, model };
}
