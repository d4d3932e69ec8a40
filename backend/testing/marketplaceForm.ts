import { PERMISSION_PATH } from "../mercadoLibre/marketplaceCalls";

/** Sends a form of the marketplace's pages, as a person does there. Returns the address that it leads to. */
export async function sendMarketplaceForm(address: string, form: Record<string, string>): Promise<string> {
  const answer = await fetch(address, { method: "POST", body: new URLSearchParams(form), redirect: "manual" });
  if (answer.status >= 400) throw new Error(await answer.text());
  const next = answer.headers.get("Location") ?? "";
  if (!next.startsWith(PERMISSION_PATH)) return next;
  // A seller's answer goes to the cloud, which sends them back to the application.
  const received = await fetch(new URL(next, address), { redirect: "manual" });
  return received.headers.get("Location") ?? "";
}

/** Reads what the application's page confirms when a seller comes back to it. */
export const readAttempt = (returnAddress: string) => ({
  attemptId: new URL(returnAddress).searchParams.get("attempt") ?? "",
});
