import './styles/tokens.css';
import './styles/newer.css';
import './styles/older.css';
import './styles/base.css';

document.documentElement.dataset.look = 'newer';
document.body.textContent = 'Quorvel';
