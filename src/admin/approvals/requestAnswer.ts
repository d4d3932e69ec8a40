/** Returns the fields of an answer. Those of the opposite answer are emptied. */
export function describeAnswer(status: "approved" | "rejected", administratorName: string, now: string) {
  const answered =
    status === "approved"
      ? { approvedBy: administratorName, approvedAt: now }
      : { rejectedBy: administratorName, rejectedAt: now };
  return { approvedBy: "", approvedAt: "", rejectedBy: "", rejectedAt: "", ...answered, status, updatedAt: now };
}

export type Answer = ReturnType<typeof describeAnswer>;
