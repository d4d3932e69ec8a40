import { startBackend } from "../startBackend";

/** A backend in a process of its own, which a test can kill: takes a port and a folder, and prints its address. */
const [port, dataDir] = process.argv.slice(2);
const { url } = await startBackend({ port: Number(port), dataDir });
console.log(url);
