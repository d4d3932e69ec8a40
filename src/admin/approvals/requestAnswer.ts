/** Of a request that was approved, nobody has rejected it, and the other way round. */
export function describeAnswer(status: "approved" | "rejected", administratorName: string, now: string) {
  const answered =
    status === "approved"
      ? { approvedBy: administratorName, approvedAt: now }
      : { rejectedBy: administratorName, rejectedAt: now };
  return { approvedBy: "", approvedAt: "", rejectedBy: "", rejectedAt: "", ...answered, status, updatedAt: now };
}

export type Answer = ReturnType<typeof describeAnswer>;
