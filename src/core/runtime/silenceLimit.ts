/**
 * A limit for transfers: one is given up when nothing of it arrives for this long. A large one on a slow line may take
 * as long as it needs.
 */
export function limitSilence(limitMs: number) {
  const abortion = new AbortController();
  let limit: ReturnType<typeof setTimeout> | undefined;
  const end = () => clearTimeout(limit);
  const hear = () => {
    end();
    limit = setTimeout(() => abortion.abort(), limitMs);
  };
  hear();
  return { signal: abortion.signal, hear, end };
}

/** An answer's content as it comes in. */
export async function* readParts({ body }: Response, hear: () => void): AsyncGenerator<Uint8Array<ArrayBuffer>, void> {
  const reader = body?.getReader();
  for (;;) {
    const part = await reader?.read();
    if (!part || part.done) return;
    hear();
    yield part.value;
  }
}
