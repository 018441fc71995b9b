export default async function check(args: string[]) {
  const v = await import('vitest/node');
  console.log('ok', args, typeof v.startVitest);
}
