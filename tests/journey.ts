import { afterAll, afterEach } from 'vitest';
import { TestClient } from './client.ts';

/** The client for the journeys of one file: `const client = await useClient()`. Each journey finds it as new. */
export async function useClient(...serverArgs: string[]): Promise<TestClient> {
  const client = await TestClient.start(...serverArgs);
  afterEach(() => client.reset());
  afterAll(() => client.leave());
  return client;
}
