/** By how much the server's clock is ahead of this device's, from the time that it wrote into an answer just received. */
export function measureServerLead(fetchedAt: string): number {
  const time = Date.parse(fetchedAt);
  return Number.isNaN(time) ? 0 : time - Date.now();
}
