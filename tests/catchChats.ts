import type { BrowserContext } from "playwright-core";

/**
 * Keeps buyers from leaving for WhatsApp. Returns the list of messages that they write there, which grows with each
 * one.
 */
export async function catchChats(phone: BrowserContext): Promise<string[]> {
  const chats: string[] = [];
  await phone.route("https://wa.me/**", (route) => {
    const text = new URL(route.request().url()).searchParams.get("text") ?? "";
    chats.push(text.replaceAll(/\s+/g, " "));
    return route.fulfill({ body: "WhatsApp" });
  });
  return chats;
}
