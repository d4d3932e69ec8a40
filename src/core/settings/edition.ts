/** The chat can be installed as an application of its own, with nothing else around it. */
export function isChatIsolated({ hostname, search }: Pick<Location, "hostname" | "search"> = window.location): boolean {
  const isChatHost = hostname.toLowerCase().split(".").includes("quorvichat");
  return isChatHost || new URLSearchParams(search).get("source") === "chat_pwa";
}
