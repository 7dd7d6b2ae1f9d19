// Checks the types of every program; the client's templates are checked by its build.
import { execFile } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { promisify } from 'node:util';

const PROJECTS = ['client/tsconfig.spec.json', 'desktop', 'embed', 'service', 'e2e', 'tools'].filter(
  (project) =>
    project.endsWith('.json') ||
    readdirSync(project, { recursive: true }).some((file) => file.endsWith('.ts')),
);

const results = await Promise.allSettled(
  PROJECTS.map((project) => promisify(execFile)('tsc', ['--noEmit', '-p', project])),
);
for (const { reason } of results) {
  if (reason) {
    process.exitCode = 1;
    console.error(reason.stdout || reason.message);
  }
}
