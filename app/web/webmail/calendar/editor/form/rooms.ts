import { attempt, Contacts } from '../../../api/api.ts';
import { Unlimited } from '../../../api/catalogue/consts.ts';

export interface Room {
  /** Unique: rooms that share a name go by their addresses. */
  name: string;
  address: string;
  description: string;
}

/** All rooms, by name. Gives nothing after a failure, which is shown centrally. */
export async function readRooms(): Promise<Room[] | undefined> {
  const { result } = await attempt(
    Contacts.getResources({
      query: {
        fields: ['name', 'address', 'description', 'type'],
        conditions: [{ fieldName: 'type', comparator: 'Eq', value: 'ResourceRoom' }],
        limit: Unlimited,
        orderBy: [{ columnName: 'name', direction: 'Asc' }],
      },
    }),
  );
  return result?.list && withUniqueNames(result.list);
}

export function withUniqueNames(rooms: readonly Partial<Room>[]): Room[] {
  const counts = new Map<string | undefined, number>();
  for (const { name } of rooms) counts.set(name, (counts.get(name) ?? 0) + 1);
  return rooms.map(({ name, address = '', description = '' }) => ({
    name: name && counts.get(name) === 1 ? name : address,
    address,
    description,
  }));
}
