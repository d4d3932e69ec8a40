/** Sends a form of the marketplace's pages, as a person does there. Returns the address that it leads to. */
export async function sendMarketplaceForm(address: string, form: Record<string, string>): Promise<string> {
  const answer = await fetch(address, { method: "POST", body: new URLSearchParams(form), redirect: "manual" });
  if (answer.status >= 400) throw new Error(await answer.text());
  return answer.headers.get("Location") ?? "";
}
