import { vi } from "vitest";

const { waitFor } = vi;
/** Vitest has no setting for it, as it has for `expect.poll`. Its own limit of a second is too short on a busy machine. */
vi.waitFor = (check, options = 30_000) => waitFor(check, options);
