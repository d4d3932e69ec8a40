import type { BrowserContext } from "playwright-core";

/** Nobody leaves for WhatsApp. Gives what buyers write there, as it comes in. */
export async function catchChats(phone: BrowserContext): Promise<string[]> {
  const chats: string[] = [];
  await phone.route("https://wa.me/**", (route) => {
    const text = new URL(route.request().url()).searchParams.get("text") ?? "";
    chats.push(text.replaceAll(/\s+/g, " "));
    return route.fulfill({ body: "WhatsApp" });
  });
  return chats;
}
