/** The operation's outcome, or this failure when the limit passes first. The operation itself goes on. */
export async function withTimeout<Result>(
  operation: Promise<Result>,
  limitMs: number,
  failure: string | Error = "Tiempo de espera agotado",
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(typeof failure === "string" ? new Error(failure) : failure), limitMs);
  });
  try {
    return await Promise.race([operation, limit]);
  } finally {
    clearTimeout(timer);
  }
}
