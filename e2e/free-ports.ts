/*
 * Gets free local ports by listening on port 0 with several servers at once; each number is read
 * before its server closes, so none repeats.
 */
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';

export async function findFreePorts(count: number): Promise<number[]> {
  const servers = Array.from({ length: count }, () => createServer().listen(0, '127.0.0.1'));
  await Promise.all(servers.map((server) => once(server, 'listening')));
  const ports = servers.map((server) => (server.address() as AddressInfo).port);
  await Promise.all(servers.map((server) => new Promise((closed) => server.close(closed))));
  return ports;
}
