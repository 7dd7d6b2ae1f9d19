import { autoStart } from './auto-start';

autoStart();
