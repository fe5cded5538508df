/**
 * Runs in the host page before anything else. The scripts of a package can register any file of this host as a service
 * worker, which would then answer in place of its own. Its text becomes part of that page, so it uses nothing outside
 * itself.
 */
self.keepOwnWorker = async () => {
  const { serviceWorker } = navigator;
  const script = `${location.origin}/service-worker.js`;
  const own = await serviceWorker.register(script, { updateViaCache: 'none' }).catch(async (error) => {
    // Without a network it is enough that it is there.
    const stored = await serviceWorker.getRegistration('/');
    return stored ?? Promise.reject(error);
  });
  const all = await serviceWorker.getRegistrations();
  await Promise.all(all.filter(({ scope }) => scope !== own.scope).map((other) => other.unregister()));
  while (own.active?.scriptURL !== script) {
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
};
