import { startVitest, type TestCase, type Vitest } from "vitest/node";

/**
 * Runs all tests, or those of the named files. Browser tests that fail run once more, by themselves: a machine that is busy
 * with everything else can upset one. What passes then is named at the end, to be mended next.
 */
const firstRun = await startVitest("test", process.argv.slice(2), { watch: false });
const failed = listTests(firstRun, "failed");
if (failed.length > 0 && failed.every(({ project }) => project.name === "browser") && hasNoOtherFault(firstRun)) {
  console.log(`\nOnce more, by themselves:\n${failed.map(nameTest).join("\n")}`);
  // The option of that name would give way to the project's own.
  process.env.VITEST_MAX_WORKERS = "1";
  const secondRun = await startVitest("test", [...new Set(failed.map(({ module }) => module.moduleId))], {
    watch: false,
    project: ["browser"],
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

/** A file that couldn't be loaded, or an error outside a test. What a failed test leaves behind may still break. */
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
