// The client with live reload on http://localhost:4200, beside the service.
import { spawn } from 'node:child_process';

// Without PORT, which the development server would use for itself.
const clientEnv = { ...process.env, PORT: undefined, SERVICE_PORT: process.env.PORT };
const children = [
  spawn('tsx', ['watch', 'service/main.ts'], { stdio: 'inherit' }),
  spawn('ng', ['serve', 'client'], { stdio: 'inherit', env: clientEnv }),
];
const stop = () => children.forEach((child) => child.kill());
children.forEach((child) => child.on('exit', stop));
process.on('SIGINT', stop);
