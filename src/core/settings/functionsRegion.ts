/**
 * The region of the cloud's functions. It stands apart from the other settings because the build also writes it for the
 * hosting.
 */
export const functionsRegion = "us-central1";
