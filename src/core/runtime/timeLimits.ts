/** The operation's outcome, or a failure with this message when the limit passes first. The operation itself goes on. */
export async function withTimeout<Result>(
  operation: Promise<Result>,
  limitMs: number,
  message = "Tiempo de espera agotado",
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(message)), limitMs);
  });
  try {
    return await Promise.race([operation, limit]);
  } finally {
    clearTimeout(timer);
  }
}
