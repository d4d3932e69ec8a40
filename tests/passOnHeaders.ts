import { hashInlineScripts } from "../scripts/site/hosting";

/**
 * Returns the headers for a server that passes on the tests' site. If the text was changed, the policy gets the hashes
 * of its scripts.
 */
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
