import { startBackend } from "../startBackend";

/**
 * Starts a backend in a process of its own, which a test can kill. It takes a port and a folder, and prints its
 * address.
 */
const [port, dataDir] = process.argv.slice(2);
const { url } = await startBackend({ port: Number(port), dataDir });
console.log(url);
