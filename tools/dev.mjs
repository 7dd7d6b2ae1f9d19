// The client with live reload on http://localhost:4200, beside the service.
import { spawn } from 'node:child_process';

// Without PORT, which the development server would use for itself.
const clientEnv = { ...process.env, PORT: undefined, SERVICE_PORT: process.env.PORT };
// The links in mails lead back to that client.
const serviceEnv = { ...process.env, CLIENT_ORIGIN: 'http://localhost:4200' };
const children = [
  spawn('tsx', ['watch', '--include=service', '--include=common', 'service/main.ts'], {
    stdio: 'inherit',
    env: serviceEnv,
  }),
  spawn('ng', ['serve', 'client'], { stdio: 'inherit', env: clientEnv }),
];
const stop = () => children.forEach((child) => child.kill());
children.forEach((child) => child.on('exit', stop));
process.on('SIGINT', stop);
