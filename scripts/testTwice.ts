import { parseCLI, startVitest, type TestCase, type Vitest } from "vitest/node";

/**
 * Runs the tests of `npm test`: all of them, those in the given files, or what Vitest's options choose. Tests that fail run
 * again without the others, since a busy machine can make one fail that waits for a browser, a cloud or a clock. Those that
 * pass then are listed at the end, because they still need to be fixed. Pure rules wait for nothing, and get no second try,
 * nor does a change that breaks many.
 */
const { filter, options } = parseCLI(["vitest", "run", ...process.argv.slice(2)]);
const firstRun = await startVitest("test", filter, { ...options, watch: false });
const failed = listTests(firstRun, "failed");
const maySucceed = failed.length <= 10 && failed.every(({ project }) => project.name !== "rules");
if (failed.length > 0 && maySucceed && hasNoOtherFault(firstRun)) {
  console.log(`\nOnce more, by themselves:\n${failed.map(nameTest).join("\n")}`);
  // Set as a variable, since the project's own configuration overrides the option `maxWorkers`.
  process.env.VITEST_MAX_WORKERS = "1";
  const secondRun = await startVitest("test", [...new Set(failed.map(({ module }) => module.moduleId))], {
    watch: false,
    project: [...new Set(failed.map(({ project }) => project.name))],
    testNamePattern: `^(${failed.map(({ fullName }) => escapePattern(fullName)).join("|")})$`,
  });
  const passed = new Set(listTests(secondRun, "passed").map(nameTest));
  if (hasNoOtherFault(secondRun) && failed.every((test) => passed.has(nameTest(test)))) {
    process.exitCode = 0;
    console.log(`Unsteady, to be mended next: passed only at the second try\n${failed.map(nameTest).join("\n")}`);
  }
}

function listTests(run: Vitest, state: "passed" | "failed"): TestCase[] {
  return run.state.getTestModules().flatMap(({ children }) => [...children.allTests(state)]);
}

/**
 * Returns false when a file couldn't be loaded or an error occurred outside a test. Errors that a failed test has left
 * behind don't count.
 */
function hasNoOtherFault(run: Vitest): boolean {
  const withFailedTests = new Set(listTests(run, "failed").map(({ module }) => module.moduleId));
  const errors = run.state.getUnhandledErrors() as { VITEST_TEST_PATH?: string }[];
  return (
    errors.every(({ VITEST_TEST_PATH: file = "" }) => withFailedTests.has(file)) &&
    run.state
      .getTestModules()
      .every((module) => module.errors().length === 0 && (module.ok() || withFailedTests.has(module.moduleId)))
  );
}

function nameTest({ module, fullName }: TestCase): string {
  return `  ${module.relativeModuleId} > ${fullName}`;
}

function escapePattern(text: string): string {
  return text.replace(/[$()*+.?[\\\]^{|}]/g, "\\$&");
}
