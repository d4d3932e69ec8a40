export interface PosFollowUpStep {
  label: string;
  /** What the step does; missing if there is nothing to do. */
  task?: (() => unknown) | null;
}

/** The sale is stored by now: what fails after it is logged, and stops nothing that follows. */
export async function runPosFollowUpStep(label = "post-commit", task?: PosFollowUpStep["task"]): Promise<void> {
  try {
    await task?.();
  } catch (error) {
    const code = error instanceof Error && "code" in error ? error.code : undefined;
    console.warn(`Post-proceso POS fallido (${label}):`, code || "failed");
  }
}

export async function runPosFollowUpSteps(
  steps: readonly PosFollowUpStep[],
  { parallel = false }: { parallel?: boolean } = {},
): Promise<void> {
  if (parallel) {
    await Promise.all(steps.map(({ label, task }) => runPosFollowUpStep(label, task)));
    return;
  }
  for (const { label, task } of steps) await runPosFollowUpStep(label, task);
}
