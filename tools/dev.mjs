// The client with live reload on http://localhost:4200, beside the service.
import { spawn } from 'node:child_process';

const children = [
  spawn('tsx', ['watch', 'service/main.ts'], { stdio: 'inherit' }),
  spawn('ng', ['serve'], { stdio: 'inherit' }),
];
const stop = () => children.forEach((child) => child.kill());
children.forEach((child) => child.on('exit', stop));
process.on('SIGINT', stop);
