/** Whom to call. */
export interface DialRecord {
  /** Goes to the server as it is, separators included. */
  number: string;
  contactDisplayName?: string;
  type?: string;
}

export const calleeOf = ({ contactDisplayName, number }: DialRecord): string => contactDisplayName || number;
