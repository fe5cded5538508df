import { type Site, createSite } from './app';

/**
 * One process serves many sites, each with a host name of its own, made at its first request:
 * http://a1.site.localhost:8200 knows nothing of http://a2.site.localhost:8200, and is for the app at
 * http://a1.app.localhost:8100. Where such names do not resolve, the parameter `site` names it: "/control?site=a1".
 */
export function createSites(address: string, appOrigin: string): { answer(request: Request): Promise<Response> } {
  const sites = new Map<string, Site>();

  const find = (name: string): Site => {
    const under = (url: string) => (name ? url.replace('://', `://${name}.`) : url);
    const site = sites.get(name) ?? createSite({ address: under(address), appOrigins: [appOrigin, under(appOrigin)] });
    sites.set(name, site);
    return site;
  };

  return {
    async answer(request) {
      const { hostname, searchParams } = new URL(request.url);
      const { hostname: own } = new URL(address);
      const name = hostname.endsWith(`.${own}`) ? hostname.slice(0, -own.length - 1) : (searchParams.get('site') ?? '');
      return find(name.replace(/^www\./, '')).app.fetch(request);
    },
  };
}
