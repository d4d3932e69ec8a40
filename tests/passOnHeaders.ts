import { hashInlineScripts } from "../scripts/site/hosting";

/** For a server that hands on the tests' site, perhaps with another text: its policy names the scripts of that one. */
export function passOnHeaders({ headers }: Response, text?: string): Record<string, string> {
  const policy = headers.get("Content-Security-Policy") ?? "";
  const [hash, ...otherHashes] = text ? hashInlineScripts(text) : [];
  return {
    "Content-Type": headers.get("Content-Type") ?? "",
    "Content-Security-Policy": hash
      ? policy.replace("script-src", ["script-src", hash, ...otherHashes].join(" "))
      : policy,
  };
}
