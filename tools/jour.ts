import { avancerHorloge } from '../demo-backend/commun/horloge.ts';

avancerHorloge(Number(process.env.AVANCE));
