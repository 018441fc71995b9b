dedov.lib.translation = {
	"wlibLoginPage":{}
};