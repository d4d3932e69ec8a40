/** Where the cloud's functions run. Apart from the other settings: the build writes it for the hosting, too. */
export const functionsRegion = "us-central1";
